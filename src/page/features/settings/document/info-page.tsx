/*
 * Shows the current script's record and lets people with at least the 'author' role change it.
 * Texts are saved to the record itself, while the page target goes to the script's settings
 * through an event of its own. Without a current script nothing is drawn.
 */
import { roleAtLeast } from '#domain/roles'
import { event, view } from '#page/core'
import { KeptField, KeptText, UiAlert } from '#page/kit'
import type { Script } from '#protocol'
import { TagChips, TagField } from './tag-field'

/** What a script is, for those who look for it or decide about it. */
export const InfoPage = view('settings/info-page', (_props, { subscribe, dispatch, translate }) => {
  const script = subscribe('current-script')
  if (!script) return null
  const { logline } = script
  const { pageTarget } = script.settings
  const change = (changes: Partial<Script>) => dispatch(event('update-script-record', { scriptId: script.id, changes }))
  // One line for each of four text fields. An emptied field arrives as undefined; the title is
  // then saved as an empty text, since it alone is kept as a string, and the others are passed on
  // without a value.
  const line = (field: 'title' | 'subtitle' | 'writtenBy' | 'genre', label: string) => (
    <KeptField
      label={label}
      value={script[field]}
      onSave={(text) => change({ [field]: text ?? (field === 'title' ? '' : undefined) })}
    />
  )
  const mayChange = roleAtLeast(subscribe('script-role', script.id), 'author')
  // A disabled fieldset disables the form controls inside it, so the fields need no check of their
  // own. The tags are switched separately, from an editable field to plain chips.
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
        <KeptField
          label={translate('info.page-target', 'Page target')}
          type="number"
          min={1}
          value={pageTarget}
          onSave={(value) => {
            // Rounds to whole pages, so 95.5 becomes 96. Below 1, or with the field emptied, the
            // target is undefined, and 'page-target' falls back to its usual number when the
            // setting is missing.
            const target = typeof value === 'number' && value >= 1 ? Math.round(value) : undefined
            dispatch(event('update-script-settings', { scriptId: script.id, changes: [[['pageTarget'], target]] }))
          }}
        />
        {line('genre', translate('info.genre', 'Genre'))}
      </div>
      <KeptText
        label={translate('info.logline', 'Logline')}
        rows={2}
        value={logline}
        onSave={(text) => change({ logline: text })}
      />
      {mayChange ? <TagField script={script} /> : <TagChips tags={script.settings.tags ?? []} />}
    </fieldset>
  )
})
