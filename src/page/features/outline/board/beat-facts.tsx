/*
 * Draws the small signs on a card: dots in the colours of its storylines, and a foot with status,
 * scene numbers and length. Both read everything by the beat's id, so a card only has to pass that
 * on.
 */
import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { ColorSwatch, type IconId, isIconId, UiIcon } from '#page/kit'
import { shownStatuses } from '../../desk'
import { PageLength } from '../../workspace'

/** Gray until its storylines have a colour. */
export const BeatDots = view<{ beatId: Id }>('outline/beat-dots', ({ beatId }, { subscribe }) => {
  // At most four dots are drawn, the first ones; a beat without colours gets a single gray one.
  const colors = subscribe('beat-colors', beatId)
  return (
    <span className="tw:flex tw:shrink-0 tw:gap-0.5">
      {(colors.length > 0 ? colors.slice(0, 4) : ['gray']).map((color) => (
        <ColorSwatch key={color} color={color} />
      ))}
    </span>
  )
})

export const statusIcon = (icon: string | undefined): IconId => {
  // No icon and one that the kit doesn't know both end as the circle, so the result can be drawn
  // in either case.
  const id = `phosphor/${icon ?? 'circle'}`
  return isIconId(id) ? id : 'phosphor/circle'
}

/** How far it is, which scenes tell it, and how long they are. */
export const BeatFacts = view<{ beatId: Id }>('outline/beat-facts', ({ beatId }, context) => {
  const { subscribe, translate } = context
  const key = subscribe('beat-status', beatId)
  const statuses = shownStatuses(subscribe('project-statuses'), 'beat', translate)
  // A missing key, or one that the project no longer lists, falls back to the first status. With
  // an empty list there is no icon.
  const status = statuses.find((each) => each.key === key) ?? statuses[0]
  const scenes = subscribe('beat-scenes', beatId).length
  const label = subscribe('beat-scenes-label', beatId)
  // Either one is enough for a foot: a beat with a status but no scenes shows just the icon, and
  // one with scenes but no status shows the first status beside them.
  if (!label && !key) return null
  return (
    <footer className="tw:mt-1 tw:flex tw:h-4 tw:items-center tw:gap-1 tw:text-xs tw:text-faint-foreground">
      {status && (
        <span role="img" aria-label={status.label} title={status.label} className="tw:text-icon">
          <UiIcon icon={statusIcon(status.icon)} size={14} />
        </span>
      )}
      <span className="tw:truncate">
        {label &&
          (scenes > 1
            ? translate('outline.scenes', 'Scenes %1', [label])
            : translate('outline.scene', 'Scene %1', [label]))}
      </span>
      <span className="tw:ml-auto tw:tabular-nums">
        {scenes > 0 && <PageLength lines={subscribe('section-lines', beatId)} />}
      </span>
    </footer>
  )
})
