/*
 * Lists skills by category, either the ones to learn next or all of them, the latter with a search
 * field and category chips. `SkillsPanel` holds the tab, the query and the chosen category,
 * filters the categories down to groups and hands each to `SkillGroup`, which draws a `SkillItem`
 * per skill. What is learned comes from the user settings; what is under way or was learned just
 * now comes from `skill-center`. Presses on skills and group headings go out as events, and the
 * list follows the subscriptions.
 */
import { useId, useMemo, useState } from 'react'
import { event, setting, type Translate, type ViewContext, view } from '#page/core'
import {
  type ColorName,
  cn,
  colorValue,
  fuzzySearch,
  LedgerHint,
  UiIcon,
  UiKitButton,
  UiPressable,
  UiProgressRing,
  UiSearchField,
  UiTabs,
} from '#page/kit'
import { type Category, categories, type Skill, skillById } from './content'
import type { SkillId } from './types'
import { Words } from './words'

/**
 * The month category goes by the name that `writing-month` gives; if that is missing or empty, its
 * own title serves, as for the other categories.
 */
const nameOf = ({ subscribe, translate }: ViewContext, { title, isMonth }: Category): string =>
  (isMonth && subscribe('writing-month')?.name) || translate(...title)

/**
 * Only a stored `true` counts, so a setting that was never saved means not learned.
 */
const isLearned = ({ subscribe }: ViewContext, id: SkillId) => subscribe('user-setting', setting('skills', id)) === true

/**
 * Month categories are offered under one `appId` only, the others everywhere. The chips and the
 * groups both start from this, so they agree on what exists.
 */
const offered = ({ appId }: ViewContext): readonly Category[] =>
  categories.filter(({ isMonth }) => !isMonth || appId === 'velmorapro')

/** What comes next for somebody: not learned yet, and nothing that has to be learned before it. */
function isNext(context: ViewContext, id: SkillId): boolean {
  // There is at most one skill to learn before another. If B comes after A, then A is next at
  // first, B once A is learned, and neither when both are.
  const { after } = skillById[id]
  return !isLearned(context, id) && !(after && !isLearned(context, after))
}

/** Everything by its title, what it is about, and other words for it. */
function skillsMatching(query: string, translate: Translate): ReadonlySet<SkillId> {
  // Titles and descriptions are searched as translated, so a query matches what is on screen. The
  // keywords are taken as they stand, and a missing description counts as empty text.
  const texts = Object.values(skillById).map(({ id, title, description, keywords }) => ({
    id,
    title: translate(...title),
    more: `${description ? translate(...description) : ''} ${keywords}`,
  }))
  // Only membership matters to the caller: the ranking of the search is dropped, and results stay
  // in the order of their categories.
  return new Set(fuzzySearch(query, ['title', 'more'], texts).map(({ item }) => item.id))
}

const SkillItem = view<{ skill: Skill; color?: ColorName }>('skills/skill-item', ({ skill, color }, context) => {
  const { subscribe, dispatch, translate } = context
  // `clicks` goes before `seconds` in the small print: 1 gives the singular, 3 gives "3 clicks",
  // and undefined gives the seconds, or 0 if those are missing too. `isOpen` keeps the description
  // in sight until the skill is learned; otherwise it appears on hover or keyboard focus.
  const { id, title, description, clicks, seconds, film, after, isOpen } = skill
  const isDone = isLearned(context, id)
  const { guide, learned } = subscribe('skill-center') ?? {}
  // Once there is a state, the row has its coloured check mark, whether or not the setting is
  // stored yet. Going from `shown` to `hidden` then folds the row away, by transitions on height
  // and opacity.
  const justLearned = learned?.id === id ? learned.state : undefined
  // A guide can remain in the state while invisible, so having the same id is not enough.
  const isUnderWay = guide?.visible === true && guide.id === id
  return (
    <li
      aria-current={isUnderWay ? 'step' : undefined}
      className={cn(
        'tw:relative tw:overflow-hidden tw:[transition:opacity_800ms,max-height_700ms]',
        isUnderWay && 'tw:after:absolute tw:after:inset-y-0.75 tw:after:left-0 tw:after:w-0.75 tw:after:bg-mark',
        justLearned === 'hidden' ? 'tw:max-h-0 tw:opacity-0' : 'tw:max-h-40',
      )}
    >
      <UiPressable
        className="tw:group tw:grid tw:w-full tw:grid-cols-[1fr_auto] tw:items-baseline tw:gap-x-2 tw:rounded-none tw:py-1 tw:pr-5 tw:pl-12 tw:text-muted-foreground tw:hover:bg-light-ui-off tw:hover:text-foreground tw:focus-visible:text-foreground"
        onMouseDown={(press) => press.preventDefault()}
        onClick={({ detail: isPointer }) => {
          // Whoever learns goes on writing.
          if (isPointer) dispatch(event('return-to-text'))
          // `detail` counts the presses of a pointer and is 0 for a click made with the keyboard,
          // so `return-to-text` goes out ahead of this for pointers only.
          dispatch(event('start-skill', { id }))
        }}
      >
        {after && !isDone && isLearned(context, after) && (
          <i
            title={translate('skills.unlocked', 'Unlocked')}
            className="tw:absolute tw:top-3 tw:left-6.75 tw:size-1.5 tw:rounded-full tw:bg-mark"
            style={{ background: color && colorValue(color, 50) }}
          />
        )}
        {(justLearned || isDone) && (
          <span
            className={cn(
              'tw:absolute tw:top-2 tw:left-5.5 tw:grid tw:size-4 tw:place-items-center tw:rounded-full tw:text-page',
              justLearned ? 'tw:bg-(--teal-60)' : 'tw:bg-faint-foreground',
            )}
          >
            <UiIcon icon="phosphor/check" size={10} label={translate('skills.done', 'Learned')} />
          </span>
        )}
        <span className={cn(isUnderWay && 'tw:text-foreground')}>
          <Words text={title} />
        </span>
        <small className="tw:text-xs tw:whitespace-nowrap tw:text-faint-foreground">
          <UiIcon
            icon={film ? 'phosphor/play' : 'phosphor/cursor'}
            size={12}
            className="tw:mr-1 tw:-mb-0.5 tw:inline tw:text-icon"
          />
          {clicks === undefined
            ? translate('skills.seconds', '%1 sec', [seconds ?? 0])
            : clicks === 1
              ? translate('skills.click', '1 click')
              : translate('skills.clicks', '%1 clicks', [clicks])}
        </small>
        <span
          className={cn(
            'tw:col-span-2 tw:text-xs',
            !(isOpen && !isDone) && 'tw:hidden tw:group-hover:block tw:group-focus-visible:block',
          )}
        >
          {film && (
            <span className="tw:my-1 tw:table tw:rounded-md tw:border tw:border-input tw:bg-page tw:px-2 tw:py-1 tw:font-medium">
              {translate('skills.watch', 'Watch video')}
            </span>
          )}
          {description && <Words text={description} />}
        </span>
      </UiPressable>
    </li>
  )
})

interface GroupProps {
  category: Category
  /**
   * What the filters of the panel left over, in the order of the category, not all of its members.
   */
  skills: readonly SkillId[]
}

const SkillGroup = view<GroupProps>('skills/skill-group', ({ category, skills }, context) => {
  const { subscribe, dispatch } = context
  const { id, icon, color, skills: members } = category
  const list = useId()
  // The category id is part of the key, so each group folds by itself.
  const flag = ['skill-group-closed', id]
  // The flag stands for closed, so being on means folded shut. A group that nobody has toggled has
  // no flag and shows its list.
  const isClosed = subscribe('ui-flag-open?', flag) === true
  // Counted over all members of the category, since the tab for what comes next leaves learned
  // skills out of `skills`.
  const learned = members.filter((skill) => isLearned(context, skill)).length
  return (
    <section className="tw:not-first:mt-2">
      <button
        type="button"
        aria-expanded={!isClosed}
        aria-controls={list}
        className="tw:grid tw:h-8 tw:w-full tw:grid-cols-[20px_1fr_auto_28px] tw:items-center tw:gap-2 tw:pr-3 tw:pl-5 tw:text-left tw:touch:h-11"
        onClick={() => dispatch(event('toggle-ui-flag', { key: flag }))}
      >
        <UiIcon icon={icon} size={15} style={{ color: colorValue(color, 50) }} />
        <h3 className="tw:font-medium">{nameOf(context, category)}</h3>
        <UiProgressRing
          fraction={learned / (learned + skills.length)}
          radius={8}
          strokeWidth={3}
          noLabel
          colors={{ progress: color }}
        />
        <UiIcon
          icon={isClosed ? 'phosphor/caret-right' : 'phosphor/caret-down'}
          size={12}
          className="tw:justify-self-center tw:text-icon"
        />
      </button>
      <ul id={list} hidden={isClosed}>
        {skills.map((skill) => (
          <SkillItem key={skill} skill={skillById[skill]} color={color} />
        ))}
      </ul>
    </section>
  )
})

interface ChipsProps {
  /**
   * The id of a category, or undefined for all of them.
   */
  chosen: string | undefined
  choose: (category: string | undefined) => void
}

/**
 * The leading undefined becomes the chip for all. It needs no special case to look pressed: with
 * nothing chosen, both sides of the comparison are undefined.
 */
const Chips = view<ChipsProps>('skills/chips', ({ chosen, choose }, context) => (
  <div className="tw:flex tw:flex-wrap tw:gap-1 tw:px-4 tw:pb-2">
    {[undefined, ...offered(context)].map((category) => (
      <button
        key={category?.id ?? 'all'}
        type="button"
        aria-pressed={chosen === category?.id}
        className="tw:h-6 tw:rounded-full tw:px-2 tw:text-xs tw:font-medium tw:text-muted-foreground tw:touch:h-11 tw:hover:bg-light-ui-off tw:aria-pressed:bg-light-ui-off tw:aria-pressed:text-foreground"
        style={category && chosen === category.id ? { background: colorValue(category.color, 10) } : undefined}
        onClick={() => choose(category?.id)}
      >
        {category ? nameOf(context, category) : context.translate('skills.all', 'All')}
      </button>
    ))}
  </div>
))

/** What there is to learn: the next things, or all of them. */
export const SkillsPanel = view('skills/skills-panel', (_props, context) => {
  const { subscribe, translate } = context
  const [showsAll, setShowsAll] = useState(false)
  const [query, setQuery] = useState('')
  const [category, setCategory] = useState<string>()
  // A query of nothing but spaces gives undefined, which means no filter. That differs from an
  // empty set, which means that nothing matched and leaves no groups.
  const found = useMemo(() => (query.trim() ? skillsMatching(query, translate) : undefined), [query, translate])
  // The skill learned just now has a row of its own above the groups and is left out of them
  // below. So it appears once, and stays in sight while it fades even though it no longer counts
  // as next.
  const { learned } = subscribe('skill-center') ?? {}
  const clear = () => {
    setQuery('')
    setCategory(undefined)
  }
  // A skill has to pass the search, must not be the one just learned, and has to be next unless
  // all are shown. Groups left empty are dropped, which also keeps the fraction in `SkillGroup`
  // from dividing by zero.
  const groups = offered(context)
    .filter(({ id }) => category === undefined || id === category)
    .map((each) => ({
      category: each,
      skills: each.skills.filter(
        (id) => (found?.has(id) ?? true) && id !== learned?.id && (showsAll || isNext(context, id)),
      ),
    }))
    .filter(({ skills }) => skills.length > 0)
  return (
    <section aria-label={translate('skills.title', 'Skills')} className="tw:pb-3">
      <h2 className="tw:h-7 tw:pr-5 tw:pl-12 tw:leading-7 tw:font-semibold">{translate('skills.title', 'Skills')}</h2>
      <UiTabs
        aria-label={translate('skills.which', 'Which skills')}
        className="tw:mb-2 tw:h-8 tw:pl-9"
        value={showsAll ? 'all' : 'for-you'}
        onChange={(which) => {
          // The search field and the chips exist only in the tab with all skills. Without clearing
          // them, a query typed there would go on narrowing the other tab with nothing on screen
          // to show it.
          setShowsAll(which === 'all')
          clear()
        }}
        items={[
          { value: 'for-you', label: translate('skills.for-you', 'For you') },
          { value: 'all', label: translate('skills.all', 'All') },
        ]}
      />
      {showsAll && (
        <>
          <UiSearchField
            id="skills-search"
            size="sm"
            className="tw:px-4 tw:pb-2"
            placeholder={translate('skills.search', 'Search skills')}
            value={query}
            onChange={(text) => setQuery(String(text ?? ''))}
          />
          <Chips chosen={category} choose={setCategory} />
        </>
      )}
      {learned && (
        <ul>
          <SkillItem skill={skillById[learned.id]} />
        </ul>
      )}
      {groups.map((group) => (
        <SkillGroup key={group.category.id} {...group} />
      ))}
      {groups.length === 0 &&
        !learned &&
        (query.trim() ? (
          <div className="tw:pl-12">
            <p className="tw:text-faint-foreground">{translate('skills.nothing', 'Nothing found')}</p>
            <UiKitButton variant="link" label={translate('skills.clear', 'Clear filter')} onClick={clear} />
          </div>
        ) : (
          <LedgerHint>{translate('skills.everything', 'You learned everything there is to learn.')}</LedgerHint>
        ))}
    </section>
  )
})
