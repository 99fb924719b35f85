import type { ReactNode } from 'react'

/** A word about something, and what is known, flush right. */
export const Fact = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="tw:flex tw:min-h-7 tw:items-center tw:justify-between">
    <dt className="tw:text-muted-foreground">{label}</dt>
    <dd className="tw:-mr-2 tw:min-w-0">{children}</dd>
  </div>
)

export const GroupTitle = ({ title, children }: { title: string; children?: ReactNode }) => (
  <h3 className="tw:flex tw:h-8 tw:items-center tw:justify-between tw:pt-1 tw:pr-3 tw:pl-12 tw:text-xs tw:font-medium tw:text-faint-foreground">
    {title}
    {children}
  </h3>
)
