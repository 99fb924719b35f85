/*
 * Turns a change's decision into words, an icon and a colour name, and offers the menu that alters
 * it. Ordinary changes get a short list of accept, discard and reopen, while conflicts get a
 * picker that pairs what happens to the main wording with what happens to the copy's. Hovering or
 * focusing a conflict choice sends 'merge/try' so that it can be shown before it is chosen;
 * clicking sends 'merge/decide'.
 */
import type { Id } from '#domain/ids'
import type { Hunk, MergeAction } from '#domain/merge'
import { event, type ViewContext, view } from '#page/core'
import { cn, DropdownMenuItem, type IconId, UiDropdown, UiIcon } from '#page/kit'

import { isUnread } from '../subscriptions'

/**
 * What becomes of one draft's wording: it stands, it is kept as an alternate, or it goes.
 */
type Side = 'use' | 'option' | 'discard'

/**
 * Shared by the badge and the conflict picker, so one fate has the same picture in both.
 */
const sideIcons: Readonly<Record<Side, IconId>> = {
  use: 'phosphor/check',
  option: 'phosphor/stack',
  discard: 'phosphor/x',
}

/** What each decision does to the main draft's wording and to the copy's. */
export const sidesOf: Readonly<Record<MergeAction, { main: Side; copy: Side }>> = {
  keep: { main: 'discard', copy: 'use' },
  'alt-master': { main: 'option', copy: 'use' },
  alt: { main: 'use', copy: 'option' },
  drop: { main: 'use', copy: 'discard' },
}

/**
 * A badge tells what becomes of the copy's wording, so these values equal the copy side of
 * sidesOf. A change to one table needs the same change in the other.
 */
const looks: Readonly<Record<MergeAction, Side>> = { keep: 'use', 'alt-master': 'use', alt: 'option', drop: 'discard' }

/** How a change stands: its words, its picture, and the name of its colours. */
export function decisionBadge({ translate }: ViewContext, { action, isConflict }: Pick<Hunk, 'action' | 'isConflict'>) {
  // Without an action there is no entry to look up in the tables below, so open changes are
  // answered first.
  if (!action)
    return isConflict
      ? { label: translate('merge.conflict', 'Conflict'), icon: 'phosphor/arrows-in-line-horizontal', look: 'conflict' }
      : { label: translate('merge.needs-review', 'Needs review'), icon: 'phosphor/question-mark', look: 'ask' }
  // Conflicts name both wordings because both drafts changed; elsewhere one verb is enough.
  // 'alt-master' has the same words in both cases.
  const labels: Record<MergeAction, string> = {
    keep: isConflict
      ? translate('merge.accept-discard', 'Accept Alt, Discard Main')
      : translate('merge.accept', 'Accept'),
    drop: isConflict
      ? translate('merge.discard-keep', 'Discard Alt, Keep Main')
      : translate('merge.discard', 'Discard'),
    alt: isConflict
      ? translate('merge.option-keep', 'Option Alt, Keep Main')
      : translate('merge.keep-option', 'Keep as Option'),
    'alt-master': translate('merge.accept-option', 'Accept Alt, Option Main'),
  }
  const look = looks[action]
  return { label: labels[action], icon: sideIcons[look], look }
}

const SideIcon = ({ side }: { side: Side }) => <UiIcon icon={sideIcons[side]} className={`merge-${side}`} />

/** The four ways out of a conflict, the main draft's wording against the copy's. */
const ConflictPicker = view<{ id: Id }>('merge/conflict-picker', ({ id }, { dispatch, translate }) => {
  const main: Record<Side, string> = {
    use: translate('merge.use-main', 'Use Main'),
    option: translate('merge.main-option', 'Keep Main as Option'),
    discard: translate('merge.discard-main', 'Discard Main'),
  }
  const copy: Record<Side, string> = {
    use: translate('merge.use-alt', 'Use Alt'),
    option: translate('merge.alt-option', 'Keep Alt as Option'),
    discard: translate('merge.discard-alt', 'Discard Alt'),
  }
  // The key order of sidesOf is the order of the menu: keep, alt-master, alt, drop.
  return (Object.keys(sidesOf) as MergeAction[]).map((action) => {
    const sides = sidesOf[action]
    // Joins both fates into one name for assistive technology; 'alt' becomes "Use Main, Keep Alt
    // as Option".
    const label = `${main[sides.main]}, ${copy[sides.copy]}`
    return (
      <DropdownMenuItem
        key={action}
        label={label}
        aria-label={label}
        className="merge-choice"
        onPointerEnter={() => dispatch(event('merge/try', { tried: { id, action } }))}
        onFocus={() => dispatch(event('merge/try', { tried: { id, action } }))}
        onPointerLeave={() => dispatch(event('merge/try', {}))}
        onClick={() => dispatch(event('merge/decide', { id, action }))}
      >
        <span>
          {main[sides.main]}
          <SideIcon side={sides.main} />
        </span>
        <span>
          <SideIcon side={sides.copy} />
          {copy[sides.copy]}
        </span>
      </DropdownMenuItem>
    )
  })
})

/** A change's decision, and the way to another one. */
export const DecisionButton = view<{ hunk: Hunk; align?: 'start' | 'center' | 'end' }>(
  'merge/decision-button',
  ({ hunk, align = 'center' }, context) => {
    const { translate, dispatch } = context
    // One paragraph is enough to name the change, as 'merge/decide' finds the change that a
    // paragraph belongs to.
    const [id] = hunk.paragraphIds
    const { label, icon, look } = decisionBadge(context, hunk)
    // An undefined action is a real choice here: it takes the decision back and leaves the change
    // open.
    const choice = (action: MergeAction | undefined, text: string, picture: IconId, side: string) => ({
      label: text,
      icon: picture,
      className: `merge-item-${side}`,
      event: event('merge/decide', { id, action }),
    })
    // Closing clears the tried action, because a choice reached by keyboard has no blur handler
    // that would do so, and its frames would otherwise stay on show.
    return (
      <UiDropdown
        align={align}
        stopPropagation
        modal={false}
        contentClassName={cn(hunk.isConflict && 'tw:w-84 tw:max-w-84')}
        onClose={() => dispatch(event('merge/try', {}))}
        trigger={
          <button
            type="button"
            aria-label={label}
            title={label}
            className={cn('merge-decision', `merge-${look}`, isUnread(hunk) && 'merge-unread')}
          >
            <UiIcon icon={icon as IconId} size={14} />
          </button>
        }
        {...(hunk.isConflict
          ? { content: <ConflictPicker id={id} /> }
          : {
              items: [
                choice('keep', translate('merge.accept', 'Accept'), 'phosphor/check', 'use'),
                choice('drop', translate('merge.discard', 'Discard'), 'phosphor/x', 'discard'),
                choice(undefined, translate('merge.review-again', 'Needs Review'), 'phosphor/question-mark', 'ask'),
              ],
            })}
      />
    )
  },
)
