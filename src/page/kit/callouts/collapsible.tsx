/*
 * Draws a line that opens and closes a panel, and builds an accordion out of such lines. When
 * `open` is given, the state lives outside: a press only reports the state asked for, and the
 * panel follows once the new value comes back in. Without `open` the Base UI root keeps the state
 * itself. The accordion stores the id of its open section in one UI value, so opening a section
 * closes the one before without either knowing of the other.
 */
import { Collapsible } from '@base-ui/react/collapsible'
import type { ReactNode } from 'react'
import { event, type ParamsOf, type UiKey, view } from '#page/core'
import { UiKitButton, type UiKitButtonProps } from '../button/kit-button'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import { isFlag, isOpen, type OpenValue } from '../open'
import { BetaBadge } from './badge'

interface UiCollapsibleProps {
  /** Also a flag's key, which it then opens and closes itself. */
  open?: OpenValue
  /**
   * Hears the state asked for, before the flag's event goes out. When `open` is a plain boolean,
   * the caller has to bring the change about here.
   */
  onChange?: (open: boolean) => void
  /** What is pressed; always there. */
  header: ReactNode
  /** Stands at the end of the line and is pressed by itself. */
  beside?: ReactNode
  children?: ReactNode
  /**
   * Goes before `children`, which are shown only when this is null or undefined.
   */
  content?: ReactNode
  className?: string
  headerClassName?: string
}

/** A line that shows and hides what belongs to it. */
export const UiCollapsible = view<UiCollapsibleProps>('kit/ui-collapsible', (props, context) => {
  const { open, onChange, header, beside, children, content, className, headerClassName } = props
  // Kept apart because it stands in two places: alone, or in a row with `beside`. That must not go
  // inside it, since a button within a button is invalid HTML and its press would toggle the panel
  // too.
  const trigger = (
    <Collapsible.Trigger
      className={cn(
        'tw:group/collapsible tw:flex tw:min-h-6 tw:w-full tw:touch:min-h-11 tw:items-center tw:gap-1.5 tw:rounded-md tw:text-left tw:font-medium',
        headerClassName,
      )}
    >
      <UiIcon
        icon="phosphor/caret-right"
        size={12}
        className="tw:text-icon tw:transition-transform tw:group-data-panel-open/collapsible:rotate-90"
      />
      {header}
    </Collapsible.Trigger>
  )
  return (
    <Collapsible.Root
      {...(open === undefined ? {} : { open: isOpen(context.subscribe, open) })}
      onOpenChange={(next) => {
        onChange?.(next)
        // A flag needs no listener: this event stores the new state, and the subscription given to
        // `isOpen` brings it back.
        if (isFlag(open)) context.dispatch(event('toggle-ui-flag', { key: open, value: next }))
      }}
      className={className}
    >
      {beside ? (
        <div className="tw:flex tw:items-center tw:gap-2">
          {trigger}
          {beside}
        </div>
      ) : (
        trigger
      )}
      <Collapsible.Panel className="tw:h-(--collapsible-panel-height) tw:overflow-hidden tw:transition-[height] tw:data-ending-style:h-0 tw:data-starting-style:h-0">
        {content ?? children}
      </Collapsible.Panel>
    </Collapsible.Root>
  )
})

export interface AccordionItem {
  key?: string
  label: string
  /** Says what is inside while it is closed. */
  summary?: ReactNode
  beta?: boolean
  /** A button beside the label. */
  action?: UiKitButtonProps
  content: ReactNode
}

/** Sections of which one at most is open; the UI value under the key says which. */
export const UiAccordion = view<{ valueKey: UiKey; items: readonly AccordionItem[]; className?: string }>(
  'kit/ui-accordion',
  ({ valueKey, items, className }, { subscribe, dispatch }) => {
    // Undefined while all sections are closed.
    const openItem = subscribe('ui-value', valueKey as never) as string | undefined
    return (
      <div className={cn('tw:flex tw:flex-col tw:divide-y tw:divide-border', className)}>
        {items.map(({ key, label, summary, beta, action, content }) => {
          // "Page layout" becomes "accordion--Page-layout". Items with equal labels need keys of
          // their own, or they would share an id and open together.
          const id = key ?? `accordion--${label.replaceAll(' ', '-')}`
          // A boolean even when nothing is open, so that the section stays controlled from here.
          const open = openItem === id
          return (
            <UiCollapsible
              key={id}
              open={open}
              onChange={(next) =>
                dispatch(
                  event('set-ui-value', { key: valueKey, value: next ? id : undefined } as ParamsOf<'set-ui-value'>),
                )
              }
              headerClassName="tw:min-h-10"
              beside={action && <UiKitButton variant="quiet" size="sm" {...action} />}
              header={
                <>
                  {label}
                  {beta && <BetaBadge />}
                  {!open && <span className="tw:ml-auto tw:font-normal tw:text-faint-foreground">{summary}</span>}
                </>
              }
            >
              <div className="tw:pb-4 tw:pl-4.5">{content}</div>
            </UiCollapsible>
          )
        })}
      </div>
    )
  },
)
