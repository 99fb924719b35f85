import type { ReactNode } from 'react'
import { event, type Translate, view } from '#page/core'
import {
  cn,
  formatMonthDayShort,
  formatTimeCompact,
  isIconId,
  UiBadge,
  UiCollapsible,
  UiIcon,
  UiPressable,
} from '#page/kit'
import type { DashboardCard } from '#protocol'

type Featured = Extract<DashboardCard, { kind: 'featured' }>
type Listed = Exclude<DashboardCard, Featured>

const Picture = ({ icon, className }: { icon: string | undefined; className?: string }) => {
  const id = `phosphor/${icon}`
  return isIconId(id) ? <UiIcon icon={id} className={cn('tw:shrink-0 tw:text-icon', className)} /> : null
}

const inks: Record<string, string> = {
  error: 'tw:text-destructive',
  warn: 'tw:text-warn',
  primary: 'tw:text-primary-text',
}
const badgeColors = { error: 'red', warn: 'orange', primary: 'primary', info: 'blue' } as const

/** Leads to its address; without one it only says something. */
const Pressed = view<{ url: string | undefined; className: string; children: ReactNode }>(
  'desk/pressed',
  ({ url, className, children }, { dispatch }) =>
    url === undefined ? (
      <div className={className}>{children}</div>
    ) : (
      <UiPressable
        className={cn(className, 'tw:hover:bg-light-ui-off')}
        onClick={() => dispatch(event('open-url', { url, target: '_blank' }))}
      >
        {children}
      </UiPressable>
    ),
)

const FeaturedCard = ({ title, subtitle, icon, label, cardKind = 'info', url }: Featured) => (
  <Pressed
    url={url}
    className="tw:flex tw:h-full tw:flex-col tw:items-start tw:gap-1 tw:rounded-lg tw:p-3 tw:text-left"
  >
    <span className={cn('tw:flex tw:items-center tw:gap-2 tw:font-medium', inks[cardKind])}>
      <Picture icon={icon} className={inks[cardKind] ?? ''} />
      {title}
    </span>
    {label && (
      <UiBadge size="sm" color={badgeColors[cardKind]}>
        {label}
      </UiBadge>
    )}
    {subtitle && <span className="tw:text-muted-foreground">{subtitle}</span>}
  </Pressed>
)

const when = (date: number) => `${formatMonthDayShort(date)} ${formatTimeCompact(date)}`

const ListCard = ({ kind, title, icon, items }: Listed) => (
  <section className="tw:p-3">
    {title && (
      <h3 className="tw:flex tw:items-center tw:gap-2 tw:pb-1 tw:text-xs tw:font-medium tw:text-faint-foreground">
        <Picture icon={icon} />
        {title}
      </h3>
    )}
    {items.map((item) => (
      <Pressed
        key={item.label}
        url={item.url}
        className="tw:-mx-2 tw:flex tw:min-h-7 tw:touch:min-h-11 tw:items-center tw:gap-2 tw:rounded-md tw:px-2 tw:text-left"
      >
        {kind === 'buttons' && <Picture icon={item.icon} />}
        {item.date !== undefined && <span className="tw:text-xs tw:text-faint-foreground">{when(item.date)}</span>}
        <span className={item.date === undefined ? inks[item.kind ?? ''] : inks['primary']}>{item.label}</span>
      </Pressed>
    ))}
  </section>
)

/** The way into what comes after writing. */
const productionGuide = (translate: Translate): Featured => ({
  kind: 'featured',
  cardKind: 'primary',
  icon: 'tag',
  title: translate('desk.production-guide', 'Production Guide'),
  subtitle: translate('desk.production-guide-text', 'Learn breakdowns, scheduling, and more'),
  url: '/help/production',
})

/** What the keeper of the server tells everybody; folded away, it stays so until there is something new. */
export const DashboardCards = view('desk/dashboard-cards', (_props, { subscribe, dispatch, translate, appId }) => {
  const block = subscribe('desk-data')?.dashboardCards
  if (!block || subscribe('narrow-window?')) return null
  const key = ['dashboard-cards', block.id]
  const cards = appId === 'quorvel' ? block.cards : [productionGuide(translate), ...block.cards]
  return (
    <UiCollapsible
      className="tw:mt-8 tw:border-t tw:border-border tw:pt-3"
      header={block.title}
      open={!subscribe('done-flag?', key)}
      onChange={(open) => dispatch(event(open ? 'clear-done-flag' : 'set-done-flag', { key }))}
    >
      <div className="tw:-mx-3 tw:grid tw:grid-cols-[repeat(auto-fit,minmax(256px,1fr))] tw:gap-2 tw:pt-2">
        {cards.map((card, index) =>
          card.kind === 'featured' ? <FeaturedCard key={index} {...card} /> : <ListCard key={index} {...card} />,
        )}
      </div>
    </UiCollapsible>
  )
})
