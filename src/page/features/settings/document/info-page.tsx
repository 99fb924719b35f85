import { roleAtLeast } from '#domain/roles'
import { view } from '#page/core'
import { UiAlert, UiTextarea, UiTextField } from '#page/kit'
import type { Script } from '#protocol'
import { leaveField } from './leave-field'
import { TagChips, TagField } from './tag-field'

/** What a script is, for those who look for it or decide about it. */
export const InfoPage = view('editor.components.settings/info', (_props, { subscribe, dispatch, translate }) => {
  const script = subscribe('current-script')
  if (!script) return null
  const { logline = '', settings } = script
  const { pageTarget } = settings
  const change = (changes: Partial<Script>) => dispatch(['update-script-record', { scriptId: script.id, changes }])
  const line = (field: 'title' | 'subtitle' | 'writtenBy' | 'genre', label: string) => (
    <UiTextField
      key={`${field} ${script[field]}`}
      label={label}
      initialValue={script[field] ?? ''}
      onKeyDown={leaveField}
      onBlur={(value) => {
        const text = String(value ?? '').trim()
        if (text !== (script[field] ?? '')) change({ [field]: text || (field === 'title' ? '' : undefined) })
      }}
    />
  )
  const mayChange = roleAtLeast(subscribe('script-role', script.id), 'author')
  return (
    <fieldset disabled={!mayChange} className="tw:flex tw:min-w-0 tw:flex-col tw:gap-4">
      {!mayChange && (
        <UiAlert
          icon="phosphor/info"
          label={translate('info.no-right', 'Cannot edit script info with your current access rights.')}
        />
      )}
      {line('title', translate('new-script.title', 'Title'))}
      <div className="tw:grid tw:grid-cols-2 tw:gap-4">
        {line('subtitle', translate('title-page.subtitle', 'Subtitle'))}
        {line('writtenBy', translate('title-page.written-by', 'Written by'))}
        <UiTextField
          key={`target ${pageTarget}`}
          label={translate('info.page-target', 'Page target')}
          type="number"
          min={1}
          initialValue={pageTarget}
          onKeyDown={leaveField}
          onBlur={(value) => {
            const target = typeof value === 'number' && value >= 1 ? Math.round(value) : undefined
            if (target !== pageTarget)
              dispatch(['update-script-settings', { scriptId: script.id, changes: [[['pageTarget'], target]] }])
          }}
        />
        {line('genre', translate('info.genre', 'Genre'))}
      </div>
      <UiTextarea
        label={translate('info.logline', 'Logline')}
        rows={2}
        key={`logline ${logline}`}
        initialValue={logline}
        keys={{ Escape: (element) => element.blur() }}
        onBlur={({ target }) => {
          const text = target.value.trim()
          if (text !== logline) change({ logline: text || undefined })
        }}
      />
      {mayChange ? <TagField script={script} /> : <TagChips tags={script.settings.tags ?? []} />}
    </fieldset>
  )
})
