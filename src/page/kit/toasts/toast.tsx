/*
 * Draws the two forms of a toast: a card with buttons and a countdown bar, and a bubble. Neither
 * keeps state; both read the toast they are given and report back through events. Pressing a card
 * or a bubble that isn't working dispatches `dismiss-toast`, while pointer and focus on a card
 * dispatch `toast-hovered`. The bar just shows the time, as the end of its animation dismisses
 * nothing here.
 */
import type { AnimationEvent } from 'react'
import { event, type Toast, view } from '#page/core'
import { dispatchAll } from '../action'
import { UiKitButton } from '../button/kit-button'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import { isIconId } from '../icon/icon-id'
import { LoadingDots } from '../loading'
import type { ShortcutSpec } from '../shortcut/shortcut'
import { UiShortcutKeys } from '../shortcut/shortcut-keys'

/**
 * Names of CSS variables. The card sets `--kind` to the matching one, and the bar takes its
 * colours from that.
 */
const kinds = { error: '--red-50', warn: '--orange-50', success: '--green-50', info: '--blue-50' }

interface ToastProps {
  toast: Toast
  leaving: boolean
}

/**
 * The `data-leaving` variants match the mere presence of the attribute. That is why `leaving ||
 * undefined` is passed: a false would be written out as "false" and fade a toast that stays.
 */
const motion = 'kit-toast tw:data-leaving:opacity-0 tw:data-leaving:scale-97'

/** A card at the corner: what happened, and what can be done about it. */
export const UiToast = view<ToastProps>('kit/ui-toast', (props, { dispatch, translate, system }) => {
  const { toast, leaving } = props
  // `run` is the key of the countdown bar, so a new value mounts a fresh bar and its animation
  // begins again. While `held` is set, or without a `duration`, the bar has no animation; after a
  // hold it starts over from the beginning.
  const { id, kind = 'info', heading, text, duration, action, otherAnswer, contactSupport, run, held } = toast
  // The buttons call this themselves and ask for `stopPropagation`, because a click that reached
  // the card would dismiss the toast a second time.
  const dismiss = () => dispatch(event('dismiss-toast', { id }))
  // React's focus and blur handlers also hear the buttons inside, so reaching one by keyboard
  // holds the toast as the pointer does.
  const hold = (wanted: boolean) => dispatch(event('toast-hovered', { id, held: wanted }))
  // The support button needs both the toast's `contactSupport` and a registered `help/toggle`
  // event.
  const support = 'help/toggle' in system.registry('events')
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: its buttons do the same
    <div
      role={kind === 'error' ? 'alert' : undefined}
      data-leaving={leaving || undefined}
      className={cn(
        motion,
        'tw:pointer-events-auto tw:relative tw:w-80 tw:max-w-full tw:overflow-hidden tw:rounded-lg tw:bg-popover tw:shadow-tool',
      )}
      style={{ '--kind': `var(${kinds[kind]})` } as React.CSSProperties}
      // Whoever answers with the mouse goes on typing where they were.
      onMouseDown={(event) => event.preventDefault()}
      onClick={dismiss}
      onPointerEnter={() => hold(true)}
      onPointerLeave={() => hold(false)}
      onFocus={() => hold(true)}
      onBlur={() => hold(false)}
    >
      <div className="tw:h-0.5 tw:bg-(--kind)/20">
        <div
          key={run}
          className="tw:h-full tw:origin-left tw:bg-(--kind)"
          style={
            duration === undefined || held ? undefined : { animation: `kit-countdown ${duration}ms linear forwards` }
          }
          onAnimationEnd={(event: AnimationEvent) => event.stopPropagation()}
        />
      </div>
      <div className="tw:px-4 tw:pt-3.5 tw:break-words">
        {heading && <p className="tw:font-semibold">{heading}</p>}
        <div className={cn(heading && 'tw:text-muted-foreground')}>{text}</div>
      </div>
      <div className="tw:flex tw:justify-end tw:gap-1 tw:p-2">
        {contactSupport && support && (
          <UiKitButton
            variant="quiet"
            size="sm"
            label={translate('toast.support', 'Contact support')}
            event={event('help/toggle', { view: 'support-form' })}
            onClick={dismiss}
            stopPropagation
          />
        )}
        {(!action || action.keepOk) && (
          <UiKitButton
            variant="quiet"
            size="sm"
            className="tw:text-foreground"
            label={translate('toast.ok', 'OK')}
            onClick={dismiss}
            stopPropagation
          />
        )}
        {otherAnswer && (
          <UiKitButton
            variant="quiet"
            size="sm"
            label={otherAnswer.label}
            event={otherAnswer.event}
            onClick={dismiss}
            stopPropagation
          />
        )}
        {action && (
          <UiKitButton
            variant="quiet"
            size="sm"
            className="tw:text-primary-text tw:hover:text-primary-text"
            label={action.label}
            stopPropagation
            onClick={() => {
              // The single event goes first, then the list, and the toast is dismissed last.
              if (action.event) dispatch(action.event)
              dispatchAll(dispatch, action.events)
              dismiss()
            }}
          />
        )}
      </div>
    </div>
  )
})

/** A passing notice at the top. */
export const UiToastBubble = view<ToastProps>('kit/ui-toast-bubble', ({ toast, leaving }, { dispatch }) => {
  const { id, working, icon, text, shortcut } = toast
  const className = cn(
    motion,
    'tw:pointer-events-auto tw:flex tw:h-12 tw:max-w-full tw:items-center tw:gap-3 tw:rounded-full tw:bg-popover tw:px-5 tw:font-medium tw:shadow-tool',
  )
  const content = (
    <>
      {working && <LoadingDots size={20} className="tw:-ml-1.5 tw:text-mark" />}
      {!working && isIconId(icon) && <UiIcon icon={icon} size={20} className="tw:text-icon" />}
      <span className="tw:truncate">{text}</span>
      {shortcut !== undefined && <UiShortcutKeys shortcut={shortcut as ShortcutSpec} />}
    </>
  )
  const data = { 'data-leaving': leaving || undefined, className }
  // While work goes on the bubble is a plain element, so a click can't dismiss it.
  if (working) return <div {...data}>{content}</div>
  return (
    <button type="button" {...data} onClick={() => dispatch(event('dismiss-toast', { id }))}>
      {content}
    </button>
  )
})
