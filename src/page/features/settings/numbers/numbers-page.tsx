import { type AppEvent, event, view } from '#page/core'
import { SettingsRow, SwitchRow, UiKitButton, UiSelect, UiTextField } from '#page/kit'
import { setFormat } from '../document/set-format'
import type { Numbering } from './numbered'

interface CountProps {
  count: number
  label: string
  action: string
  event: AppEvent
  disabled: boolean
}

const Count = ({ count, label, action, event, disabled }: CountProps) => (
  <div className="tw:flex tw:items-center tw:justify-between tw:gap-4">
    <p>
      <span className="tw:block tw:text-lg tw:font-semibold tw:tabular-nums">{count}</span>
      <span className="tw:text-xs tw:text-faint-foreground">{label}</span>
    </p>
    <UiKitButton
      variant="outline"
      label={action}
      aria-label={`${action}: ${label}`}
      event={event}
      disabled={disabled || count === 0}
    />
  </div>
)

interface NumbersProps {
  numbering: Numbering
  title: string
  labels: readonly [assigned: string, missing: string]
  clear: AppEvent
  assign: AppEvent
}

/** How many have a number and how many don't, and what can be done about either. */
const Numbers = view<NumbersProps>('settings/numbers', (props, { subscribe, translate }) => {
  const { numbering, title, labels, clear, assign } = props
  const { assigned, missing } = subscribe('number-counts', numbering)
  const disabled = !subscribe('current-draft')?.mainDraft
  return (
    <section aria-label={title} className="tw:pb-6">
      <h3 className="tw:pb-2 tw:text-xs tw:font-medium tw:text-faint-foreground">{title}</h3>
      <div className="tw:grid tw:grid-cols-2 tw:gap-12 tw:max-md:grid-cols-1 tw:max-md:gap-4">
        <Count
          count={assigned}
          label={labels[0]}
          action={translate('numbers.clear', 'Clear')}
          event={clear}
          disabled={disabled}
        />
        <Count
          count={missing}
          label={labels[1]}
          action={translate('numbers.assign', 'Assign')}
          event={assign}
          disabled={disabled}
        />
      </div>
    </section>
  )
})

const mostDigits = 5

/** How scene numbers are written, on screen and on paper. */
const SceneNumberStyle = view('settings/scene-number-style', (_props, context) => {
  const { subscribe, translate } = context
  const {
    numberStyle = 'letters-after',
    numbersOnRight,
    numbers = {},
  } = subscribe('document-format').elements.scene ?? {}
  const changeNumbers = (changes: typeof numbers) => {
    const next = { ...numbers, ...changes }
    const kept = { ...(next.prefix && { prefix: next.prefix }), ...(next.digits && { digits: next.digits }) }
    // An empty one says that there is none, whatever the numbers were assigned with.
    setFormat(context, ['scene'], 'numbers', kept)
  }
  return (
    <div className="tw:pb-6">
      <SettingsRow label={translate('numbers.style', 'Display style')} htmlFor="scene-number-style">
        <UiSelect
          id="scene-number-style"
          value={numberStyle}
          options={[
            { value: 'letters-after', label: '6 > 6A > 7' },
            { value: 'letters-before', label: '6 > A7 > 7' },
          ]}
          onChange={(style) => setFormat(context, ['scene'], 'numberStyle', style as typeof numberStyle)}
          align="end"
        />
      </SettingsRow>
      <SwitchRow
        label={translate('numbers.right', 'Also show in right margin')}
        checked={numbersOnRight === true}
        onChange={(shown) => setFormat(context, ['scene'], 'numbersOnRight', shown)}
      />
      <SettingsRow
        label={translate('numbers.prefix', 'Prefix')}
        description={translate('numbers.prefix-hint', 'Prepended to every number')}
        htmlFor="scene-number-prefix"
      >
        <UiTextField
          id="scene-number-prefix"
          className="tw:w-20"
          maxLength={10}
          value={numbers.prefix ?? ''}
          onChange={(text) => changeNumbers({ prefix: String(text ?? '').trimStart() })}
        />
      </SettingsRow>
      <SettingsRow
        label={translate('numbers.padding', 'Zero-padding')}
        description={translate('numbers.padding-hint', 'Minimum total digits per scene number')}
        htmlFor="scene-number-padding"
      >
        <UiTextField
          id="scene-number-padding"
          type="number"
          className="tw:w-20"
          min={1}
          max={mostDigits}
          step={1}
          value={numbers.digits ?? 1}
          onChange={(value) => {
            const digits = Math.min(Math.trunc(Number(value ?? 0)), mostDigits)
            changeNumbers({ digits: digits > 1 ? digits : 0 })
          }}
        />
      </SettingsRow>
    </div>
  )
})

/** The numbers that scenes and speeches keep, whatever is written between them later. */
export const NumbersPage = view('settings/numbers-page', (_props, { subscribe, translate }) => {
  const mainDraft = subscribe('current-draft')?.mainDraft === true
  return (
    <>
      {!mainDraft && (
        <p className="tw:pb-6 tw:text-muted-foreground">
          {translate(
            'numbers.main-draft',
            "Scene and dialog numbers are managed in the main draft. Branch copies show the current numbers, but they can't be changed here.",
          )}
        </p>
      )}
      <Numbers
        numbering="scenes"
        title={translate('numbers.scenes', 'Scene numbers')}
        labels={[
          translate('numbers.assigned-scenes', 'Assigned Scenes'),
          translate('numbers.unassigned-scenes', 'Unassigned Scenes'),
        ]}
        clear={event('clear-scene-numbers')}
        assign={event('assign-numbers', {})}
      />
      {mainDraft && <SceneNumberStyle />}
      <Numbers
        numbering="dialogue"
        title={translate('numbers.dialogue', 'Dialog numbers')}
        labels={[
          translate('numbers.assigned-dialogue', 'Assigned Dialog'),
          translate('numbers.unassigned-dialogue', 'Unassigned Dialog'),
        ]}
        clear={event('clear-dialogue-numbers')}
        assign={event('assign-dialogue-numbers')}
      />
    </>
  )
})
