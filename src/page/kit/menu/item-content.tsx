import { BetaBadge } from '../callouts/badge'
import { cn } from '../class-names'
import { ColorSwatch } from '../color/dot'
import { UiIcon } from '../icon/icon'
import { LoadingDots } from '../loading'
import { UiShortcutKeys } from '../shortcut/shortcut-keys'
import type { MenuItem } from './menu-item'

/** What an entry says: icon, words, a second line, and the keys at the right. */
export const ItemContent = ({ item, iconColumn }: { item: MenuItem; iconColumn: boolean }) => (
  <>
    {item.loading ? (
      <LoadingDots />
    ) : item.icon ? (
      <UiIcon icon={item.icon} />
    ) : item.color ? (
      <span className="tw:grid tw:w-4 tw:shrink-0 tw:place-items-center">
        <ColorSwatch color={item.color} />
      </span>
    ) : (
      iconColumn && <span className="tw:w-4 tw:shrink-0" />
    )}
    <span className="tw:min-w-0 tw:flex-1">
      <span className="tw:flex tw:items-center tw:gap-2">
        <span className={cn('tw:truncate', item.written && 'tw:written')}>{item.label}</span>
        {item.beta && <BetaBadge />}
      </span>
      {item.description && (
        <span className="tw:block tw:text-xs tw:leading-4 tw:whitespace-normal tw:text-pretty tw:text-faint-foreground">
          {item.description}
        </span>
      )}
    </span>
    {item.shortcut && (
      <UiShortcutKeys shortcut={item.shortcut} variant="plain" className="tw:ml-4 tw:gap-0 tw:phone:hidden" />
    )}
  </>
)
