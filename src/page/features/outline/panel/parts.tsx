import type { ReactNode } from 'react'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { leaveField, untilLeft, useTyping } from '#page/kit'

/** A word about something, and what is known, flush right. */
export const Fact = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="tw:flex tw:min-h-7 tw:items-center tw:justify-between">
    <dt className="tw:shrink-0 tw:pr-4 tw:text-muted-foreground">{label}</dt>
    <dd className="tw:-mr-2 tw:min-w-0">{children}</dd>
  </div>
)

export const GroupTitle = ({ title, children }: { title: string; children?: ReactNode }) => (
  <h3 className="tw:flex tw:h-8 tw:items-center tw:justify-between tw:pt-1 tw:pr-3 tw:pl-12 tw:text-xs tw:font-medium tw:text-faint-foreground">
    {title}
    {children}
  </h3>
)

interface PlainFactProps {
  paragraphId: Id
  field: 'alias' | 'scriptName' | 'role'
  label: string
}

/** A plain text about a beat or an element; leaving the field keeps it. */
export const PlainFact = view<PlainFactProps>('outline/plain-fact', (props, context) => {
  const { paragraphId, field, label } = props
  const { subscribe, dispatch, translate } = context
  const value = subscribe('paragraph-by-id', paragraphId)?.[field] ?? ''
  const keep = (typed: string, stored: string) => {
    const next = typed.trim()
    const record = (text: string) => ({ [field]: text || undefined })
    if (next !== stored) dispatch(event('set-fields', { id: paragraphId, old: record(stored), new: record(next) }))
  }
  const typing = useTyping(value, keep, untilLeft)
  return (
    <Fact label={label}>
      <input
        aria-label={label}
        value={typing.value}
        placeholder={translate('outline.none', 'None')}
        className="tw:h-7 tw:w-40 tw:rounded-md tw:px-2 tw:text-right tw:text-ellipsis tw:outline-none tw:placeholder:text-faint-foreground tw:hover:bg-light-ui-off tw:focus:bg-light-ui-off"
        readOnly={!subscribe('can-edit-topic?')}
        onChange={({ target }) => typing.onChange(target.value)}
        onBlur={typing.onBlur}
        onKeyDown={leaveField}
      />
    </Fact>
  )
})
