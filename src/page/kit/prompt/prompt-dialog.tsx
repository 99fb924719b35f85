/*
 * Turns the spec of the open prompt into a dialog with text, select, inputs, toggles and buttons.
 * Answers are not kept here: each control writes to the UI state under the key that the spec gives
 * it, and is drawn from there again. Buttons and Enter both end in `finish`, which either
 * dispatches the events of the answer or refuses it and shows the faults. The only local state is
 * which spec was refused.
 */
import { type KeyboardEvent, type ReactNode, useState } from 'react'
import { keyText } from '#domain/paths'
import {
  type AppEvent,
  event,
  type ParamsOf,
  type PromptInput,
  type PromptSpec,
  promptInputs,
  type UiKey,
  view,
} from '#page/core'
import { UiKitButton } from '../button/kit-button'
import { BetaBadge } from '../callouts/badge'
import { colorLabel, questionColors } from '../color/colors'
import { UiColorDot } from '../color/palette'
import { UiCheckbox } from '../fields/checkbox'
import { UiTextField } from '../fields/text-field'
import { lazyPart } from '../lazy-part'
import { questionTitleId } from '../modal/modal-registry'
import { Field, FieldDescription, FieldTitle } from '../parts/field'
import type { UiSelectProps } from '../select/select'
import { UiAlertDialog } from './alert-dialog'
import { promptButtons, promptToggles } from './prompt-spec'

/**
 * The select's code is loaded by a dynamic import; the import at the top brings only its type.
 */
const UiSelect = lazyPart<UiSelectProps<string>>(async () => (await import('../select/select')).UiSelect)

const tones = { warn: 'warn', error: 'destructive' } as const

/**
 * Only undefined fails; null, an empty string and 0 pass.
 */
const required = <T,>(value: T | undefined, name: string): T => {
  if (value === undefined) throw new Error(`Assert failed: ${name}`)
  return value
}

/**
 * Both the text field and `finish` use this, so that a refused input can be found in the document
 * and focused.
 */
const inputId = ({ valueKey }: PromptInput) => `prompt-${keyText(required(valueKey, 'value-key'))}`

const Description = view<{ info: PromptSpec['info'] }>('kit/description', ({ info }, { dispatch }) => {
  // Anything but an array is shown as it is. In an array each string becomes a paragraph of text
  // and each object a paragraph with a link.
  if (!Array.isArray(info)) return info as ReactNode
  return (info as readonly (string | { href: string; label: string; target?: string })[]).map((part, index) => (
    <p key={index}>
      {typeof part === 'string' ? (
        part
      ) : (
        <a
          href={part.href}
          onClick={(mouseEvent) => {
            // The browser must not follow the link itself, as the event opens it, in a new tab
            // unless the part names a target.
            mouseEvent.preventDefault()
            dispatch(event('open-url', { url: part.href, target: part.target ?? '_blank' }))
          }}
        >
          {part.label}
        </a>
      )}
    </p>
  ))
})

/** A colour by its dot and its name. */
const ColorInput = view<{ input: ReturnType<typeof promptInputs>[number]; valueKey: UiKey }>(
  'kit/color-input',
  ({ input, valueKey }, { subscribe, dispatch, translate }) => {
    // The default stands in for a missing value when drawing; this component stores a colour only
    // when one is picked.
    const color = (subscribe('ui-value', valueKey as never) as string | undefined) ?? input.default
    return (
      <Field>
        {input.label && <FieldTitle>{input.label}</FieldTitle>}
        {input.hint && <FieldDescription>{input.hint}</FieldDescription>}
        <div className="tw:flex tw:items-center tw:gap-2">
          <UiColorDot
            aria-label={input.label ?? translate('color.label', 'Color')}
            color={color}
            colors={questionColors}
            showNone={false}
            onChange={(value) => dispatch(event('set-ui-value', { key: valueKey, value } as ParamsOf<'set-ui-value'>))}
          />
          {color && translate(`color.${color}`, colorLabel(color))}
        </div>
      </Field>
    )
  },
)

/** Asks what the open prompt says. What is typed and ticked stands in the state, where the events find it. */
export const UiPromptDialog = view('kit/ui-prompt-dialog', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const spec = subscribe('open-prompt-spec')
  /** The question whose answer was refused: faults show from then on. */
  const [refused, setRefused] = useState<PromptSpec>()
  // The hook above has to run before this return, because React needs the same hooks in each
  // render, with or without a prompt.
  if (!spec) return null

  const inputs = promptInputs(spec)
  const toggles = promptToggles(spec)
  const buttons = promptButtons(spec)
  const typed = (key: UiKey) => subscribe('ui-value', key as never) as string | undefined
  // A missing key counts as not ticked.
  const ticked = (key: UiKey | undefined) => key !== undefined && subscribe('ui-flag-open?', key) === true
  const store = (key: UiKey, value: unknown) =>
    dispatch(event('set-ui-value', { key, value } as ParamsOf<'set-ui-value'>))

  // Undefined without a select. A select without a `valueKey` throws here, which is why the code
  // below can use `spec.valueKey!`.
  const choice = spec.select && typed(required(spec.valueKey, 'value-key'))
  // Keeps the answer buttons disabled and Enter idle. With a required select and a required
  // toggle, choosing an option alone still leaves this true; it turns false once the toggle is
  // ticked as well. Cancel doesn't depend on it.
  const waiting =
    (spec.select?.required === true && !choice) ||
    (spec.requiredToggle !== undefined && !ticked(spec.requiredToggle.toggleKey))
  // An input that was never touched is checked as an empty string, and one without `faultOf` has
  // no fault.
  const faultIn = ({ valueKey, faultOf }: PromptInput) => faultOf?.(typed(required(valueKey, 'value-key')) ?? '')
  // Checks the inputs in order and stops at the first fault. If the first of two is fine and the
  // second is not, no event is dispatched and the second gets the focus. Without a fault all
  // events go out together in one dispatch.
  const finish = (events: readonly AppEvent[]) => {
    const wrong = inputs.find(faultIn)
    if (!wrong) return dispatch(event('run-prompt-events', { events }))
    // Remembers the spec itself and not just true, so the next prompt starts without faults and
    // nothing has to be reset. The faults are worked out anew in each render, so one disappears as
    // soon as its text is mended.
    setRefused(spec)
    document.getElementById(inputId(wrong))?.focus()
  }
  // Enter in a text field answers with `okEvent` and passes the same checks as the buttons. In
  // here `event` is the key press and hides the imported function of that name.
  const press = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing || event.key !== 'Enter' || !spec.okEvent || waiting) return
    event.preventDefault()
    finish([spec.okEvent])
  }
  // The warning icon needs both an info and a severity. With a severity alone the tone is still
  // passed on, but without an icon it doesn't show.
  const warns = spec.info !== undefined && spec.severity !== undefined

  return (
    <UiAlertDialog
      titleId={questionTitleId}
      title={
        <>
          {spec.message} {spec.beta && <BetaBadge />}
        </>
      }
      description={spec.info !== undefined && <Description info={spec.info} />}
      icon={warns ? 'phosphor/warning' : undefined}
      tone={spec.severity ? tones[spec.severity] : 'default'}
      footer={
        <>
          {!spec.noCancel && (
            <UiKitButton
              variant="outline"
              label={spec.cancelLabel ?? translate('prompt.cancel', 'Cancel')}
              event={[event('close-prompt'), ...(spec.cancelEvent ? [spec.cancelEvent] : [])]}
            />
          )}
          {buttons.map(({ label, event, events = [], primary }, index) => (
            <UiKitButton
              key={label}
              variant={!primary ? 'outline' : spec.severity === 'error' ? 'destructive' : 'primary'}
              label={label}
              disabled={waiting}
              data-autofocus={
                (index === buttons.length - 1 && inputs.length === 0 && spec.severity !== 'error' && !waiting) ||
                undefined
              }
              onClick={() => finish(event ? [event] : events)}
            />
          ))}
        </>
      }
    >
      {spec.content}
      {spec.select && (
        <UiSelect
          className="tw:w-full"
          aria-labelledby={questionTitleId}
          value={choice}
          placeholder={spec.select.placeholder ?? ''}
          blank={
            spec.select.required
              ? undefined
              : { label: spec.select.placeholder ?? '', onClick: () => store(spec.valueKey!, undefined) }
          }
          options={spec.select.options.map(([label, value]) => ({
            label,
            value,
            description: spec.select?.descriptions?.[value],
          }))}
          onChange={(value) => store(spec.valueKey!, value)}
        />
      )}
      {inputs.map((input, index) => {
        // Typing writes under this key and `faultIn` reads it there, so two inputs of one prompt
        // must not share it.
        const key = required(input.valueKey, 'value-key')
        // A colour is picked rather than typed, so it gets neither the Enter handler nor an error
        // text.
        if (input.type === 'color') return <ColorInput key={keyText(key)} input={input} valueKey={key} />
        return (
          <UiTextField
            key={keyText(key)}
            id={inputId(input)}
            error={refused === spec && faultIn(input)}
            label={input.label}
            aria-labelledby={input.label ? undefined : questionTitleId}
            description={input.hint}
            placeholder={input.placeholder}
            type={input.type ?? 'text'}
            maxLength={input.maxLength}
            valueKey={key}
            autoFocus={index === 0}
            onFocus={(event) => event.target.select()}
            onKeyDown={press}
          />
        )
      })}
      {toggles.map((toggle) => {
        // Names the flag that `ticked` reads and the event flips, so the tick follows the state
        // and not the checkbox itself.
        const key = required(toggle.toggleKey, 'toggle-key')
        return (
          <UiCheckbox
            key={keyText(key)}
            label={toggle.label}
            description={toggle.description}
            checked={ticked(key)}
            event={event('toggle-ui-flag', { key })}
          />
        )
      })}
    </UiAlertDialog>
  )
})
