import type { ComponentProps, MouseEvent, ReactNode } from 'react'
import { type UiKey, view } from '#page/core'
import { type Action, run } from '../action'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import type { IconId } from '../icon/icon-id'
import { UiDropdown } from '../menu/dropdown'
import type { MenuItems } from '../menu/menu-item'

export interface BreadcrumbItem extends Action<MouseEvent> {
  label: ReactNode
  icon?: IconId
  menu?: MenuItems
  /** The open state of its menu, where others want to change it. */
  menuFlag?: UiKey
  /** Where we are; the last item, unless another says so. */
  current?: boolean
  className?: string
  /** After the item, such as a small menu button. */
  suffix?: ReactNode
}

export interface UiBreadcrumbProps extends Omit<ComponentProps<'nav'>, 'children'> {
  items: readonly (BreadcrumbItem | false | null | undefined)[]
  size?: 'sm' | 'default'
  separator?: ReactNode
}

const part = 'tw:finger-y tw:flex tw:min-w-0 tw:items-center tw:gap-1.5 tw:rounded-sm tw:transition-colors'

const Crumb = view<{ item: BreadcrumbItem; current: boolean }>('kit/crumb', ({ item, current }, { dispatch }) => {
  const { label, icon, menu, menuFlag, className, event, onClick } = item
  const look = cn(part, current && 'tw:text-foreground', (event || onClick || menu) && 'tw:hover:text-foreground')
  const place = { 'aria-current': current ? ('page' as const) : undefined, className: look }
  const content = (
    <>
      {icon && <UiIcon icon={icon} size={14} />}
      <span className={cn('tw:truncate', className)}>{label}</span>
    </>
  )
  if (menu)
    return (
      <UiDropdown
        items={menu}
        modal={false}
        {...(menuFlag !== undefined && { flagKey: menuFlag })}
        trigger={
          <button type="button" {...place}>
            {content}
            <UiIcon icon="phosphor/caret-down" size={12} />
          </button>
        }
      />
    )
  if (event || onClick)
    return (
      <button type="button" {...place} onClick={(click) => run(dispatch, { event, onClick }, click)}>
        {content}
      </button>
    )
  return <span {...place}>{content}</span>
})

/** The way from the top to where we are. */
export const UiBreadcrumb = ({ items, size = 'default', separator = '/', className, ...props }: UiBreadcrumbProps) => {
  const shown = items.filter((item): item is BreadcrumbItem => Boolean(item))
  const marked = shown.some(({ current }) => current !== undefined)
  return (
    <nav data-slot="breadcrumb" aria-label="breadcrumb" className={cn('tw:min-w-0', className)} {...props}>
      <ol
        className={cn(
          'tw:flex tw:min-w-0 tw:items-center tw:gap-2 tw:whitespace-nowrap tw:text-muted-foreground',
          size === 'sm' && 'tw:text-xs',
        )}
      >
        {shown.map((item, index) => (
          <li
            key={index}
            className={cn('tw:flex tw:items-center tw:gap-2', index < shown.length - 1 ? 'tw:min-w-8' : 'tw:min-w-0')}
            // Where there is little room, what is farther up is shortened first.
            style={{ flexShrink: 8 ** (shown.length - 1 - index) }}
          >
            {index > 0 && (
              <span aria-hidden className="tw:text-faint-foreground">
                {separator}
              </span>
            )}
            <Crumb item={item} current={marked ? item.current === true : index === shown.length - 1} />
            {item.suffix && <span className="tw:shrink-0">{item.suffix}</span>}
          </li>
        ))}
      </ol>
    </nav>
  )
}
