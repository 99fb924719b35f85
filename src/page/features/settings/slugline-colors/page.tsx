import { useState } from 'react'
import { defaultSluglineColors, type SluglineRule } from '#domain/analysis'
import { event, setting, view } from '#page/core'
import { cn, KeptField, SettingSwitch, UiAlert, UiColorPicker, UiKitButton, UiPopoverToggle } from '#page/kit'

const presets = defaultSluglineColors.map(([, , color]) => color)

interface RowProps {
  rule: SluglineRule
  canEdit: boolean
}

/** Which scenes have a colour. */
const RuleRow = view<RowProps>('settings/rule-row', ({ rule, canEdit }, context) => {
  const { subscribe, dispatch, translate } = context
  const { id, color } = rule
  const isDuplicate = subscribe('duplicate-slugline-rules').has(id)
  const field = (name: 'intExt' | 'timeOfDay', label: string, placeholder: string) => (
    <KeptField
      aria-label={label}
      className="tw:flex-1 tw:[&_input]:uppercase tw:[&_input::placeholder]:normal-case"
      placeholder={placeholder}
      maxLength={60}
      disabled={!canEdit}
      value={rule[name]}
      onSave={(text = '') => dispatch(event('edit-slugline-color', { id, changes: { [name]: text } }))}
    />
  )
  const colorLabel = translate('color.label', 'Color')
  return (
    <div
      className={cn(
        'tw:group tw:-mx-1.5 tw:flex tw:items-center tw:gap-2 tw:rounded-md tw:p-1.5 tw:inset-ring tw:inset-ring-transparent',
        isDuplicate && 'tw:inset-ring-warn',
      )}
    >
      <UiPopoverToggle
        flagKey={['slugline-color', id]}
        disabled={!canEdit}
        className="tw:p-2"
        trigger={
          <button
            type="button"
            disabled={!canEdit}
            aria-label={`${colorLabel}: ${color}`}
            className="tw:finger tw:size-8 tw:shrink-0 tw:rounded-md tw:inset-ring tw:inset-ring-border"
            style={{ background: color }}
          />
        }
      >
        <UiColorPicker
          color={color}
          presets={presets}
          onChange={(next) => dispatch(event('edit-slugline-color', { id, changes: { color: next } }))}
        />
      </UiPopoverToggle>
      {field('intExt', translate('slugline.int-ext', 'I/E'), translate('slugline.any', 'Any I/E'))}
      {field('timeOfDay', translate('slugline.time', 'Time of day'), translate('slugline.any-time', 'Any time'))}
      <UiKitButton
        variant="quiet"
        icon="phosphor/trash"
        tooltip={translate('slugline.delete', 'Delete color')}
        disabled={!canEdit}
        className="tw:text-destructive tw:opacity-0 tw:group-focus-within:opacity-100 tw:group-hover:opacity-100 tw:touch:opacity-100"
        event={event('delete-slugline-color', { id })}
      />
    </div>
  )
})

const Reset = view('settings/reset', (_props, { translate }) => {
  const [asked, setAsked] = useState(false)
  const label = translate('slugline.reset', 'Reset to defaults')
  if (!asked) return <UiKitButton variant="outline" label={label} onClick={() => setAsked(true)} />
  return (
    <div role="alertdialog" aria-label={translate('slugline.reset-question', 'Reset color settings?')}>
      <p className="tw:pb-2 tw:text-right">
        {translate('slugline.reset-text', 'This replaces all custom color settings with the defaults.')}
      </p>
      <div className="tw:flex tw:justify-end tw:gap-2">
        <UiKitButton variant="outline" label={translate('dialog.cancel', 'Cancel')} onClick={() => setAsked(false)} />
        <UiKitButton variant="destructive" label={label} event={event('reset-slugline-colors')} />
      </div>
    </div>
  )
})

/** The colours of a project's scenes, by where and when they play. */
export const SluglineColorsPage = view('settings/slugline-colors-page', (_props, context) => {
  const { subscribe, translate } = context
  const rules = subscribe('slugline-rules')
  const canEdit = subscribe('can-edit-production-settings?')
  if (subscribe('current-project-id') === undefined)
    return (
      <p>{translate('slugline.no-project', 'Add this script to a project to configure shared slugline colors.')}</p>
    )
  return (
    <div className="tw:flex tw:flex-col">
      <SettingSwitch
        setting={setting('sluglineColors')}
        label={translate('slugline.in-contents', 'Show colors in Contents')}
      />
      {rules?.map((rule) => (
        <RuleRow key={rule.id} rule={rule} canEdit={canEdit} />
      ))}
      {subscribe('duplicate-slugline-rules').size > 0 && (
        <UiAlert
          icon="phosphor/warning"
          className="tw:mt-2"
          title={translate('slugline.duplicates', 'Duplicate scene heading matches')}
          label={translate('slugline.first-counts', 'The first color will be used')}
        />
      )}
      {canEdit && (
        <div className="tw:flex tw:items-start tw:justify-between tw:gap-4 tw:pt-4">
          <UiKitButton
            variant="outline"
            icon="phosphor/plus"
            label={translate('slugline.add', 'Add color')}
            event={event('add-slugline-color')}
          />
          <Reset />
        </div>
      )}
    </div>
  )
})
