import type { ReactNode } from 'react'
import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { UiTextField } from '#page/kit'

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
export const PlainFact = view<PlainFactProps>('editor.components.outline/plain-fact', (props, context) => {
  const { paragraphId, field, label } = props
  const { subscribe, dispatch } = context
  const value = subscribe('paragraph-by-id', paragraphId)?.[field]
  return (
    <Fact label={label}>
      <UiTextField
        key={value}
        size="sm"
        aria-label={label}
        initialValue={value}
        className="tw:w-40"
        readOnly={!subscribe('can-edit-topic?')}
        onBlur={(typed) => {
          const next = String(typed ?? '').trim() || undefined
          if (next !== value)
            dispatch(['set-fields', { id: paragraphId, old: { [field]: value }, new: { [field]: next } }])
        }}
      />
    </Fact>
  )
})
