/*
 * Draws the side panel for one resource: heading, description, kind-specific fields, dates,
 * contact, strips, linked resources and attachments. The panel looks up the resource once and
 * hands it, or just its id, to the sections. Shoot dates and strips both come from useOf for the
 * open board, so they change with the board, while the other sections read the resource itself.
 * Date ranges, whether of availability or of shooting, are summed up by the same helper for the
 * heading of their section.
 */
import type { Id } from '#domain/ids'
import { type DateRange, type Entity, mergeDateIntervals, shownName } from '#domain/schedule'
import { event, type Translate, view } from '#page/core'
import { UiDropdown } from '#page/kit'
import {
  Availability,
  datesText,
  EditDetails,
  Figure,
  Figures,
  Heading,
  LinkedResources,
  Section,
} from '../../schedule'
import { resourceMenu } from '../menu'
import { useOf } from '../use'
import { Attachments } from './attachments'
import { ContactSection } from './contact-section'

type Resource = Entity<'production/resource'>

/**
 * Counts both ends: from 2024-03-01 to 2024-03-03 the difference is 2 days, plus 1 makes 3. The
 * rounding evens out a difference that isn't a whole number of days.
 */
const daysIn = ({ from, to }: DateRange) => Math.round((Date.parse(to) - Date.parse(from)) / 86_400_000) + 1

/** How many dates there are, and the first and the last of them; nothing without any. */
function datesSummary(translate: Translate, ranges: readonly DateRange[]): string | undefined {
  // A range that lacks an end is dropped first, since its length would come out as NaN and spoil
  // the sum. Merging comes before counting so that a date covered by two ranges isn't counted
  // twice.
  const joined = mergeDateIntervals(ranges.filter(({ from, to }) => from && to))
  const count = joined.reduce((sum, range) => sum + daysIn(range), 0)
  const [first, last] = [joined[0], joined.at(-1)]
  // Without a single complete range there is no summary, and each caller puts its own words in
  // place of it.
  if (!first || !last) return undefined
  // Spans from the start of the first range to the end of the last, so it relies on the merged
  // ranges being in date order. Gaps between them don't show.
  const all = datesText({ from: first.from, to: last.to })
  // The count is put in front from three dates on. March 1 to 2 together with March 5 give '3
  // dates' and then the span from March 1 to March 5.
  return count > 2 ? `${translate('resources.date-count', '%1 dates', [count])} · ${all}` : all
}

/** The dates on which the open board needs it. */
const ShootDates = view<{ boardId: Id; id: Id }>('production/shoot-dates', ({ boardId, id }, context) => {
  const { subscribe, translate } = context
  // With no index for the board the section shows no dates instead of failing.
  const days = subscribe('board-index', boardId)?.days ?? {}
  // A day that is missing from the index or has no date yet yields an empty array, which flatMap
  // drops.
  const dates = useOf(subscribe, boardId, id).dayIds.flatMap((dayId) => days[dayId]?.date ?? [])
  // Each date becomes a range of one day, so that the merge and the summary can treat shoot dates
  // just like availability.
  const ranges = mergeDateIntervals(dates.map((date) => ({ from: date, to: date })))
  return (
    <Section
      name={translate('resources.shoot-dates', 'Shoot dates')}
      value={datesSummary(translate, ranges) ?? translate('resources.no-dates', 'None yet')}
      flag="resource-shoot-dates"
    >
      <ul className="tw:max-h-40 tw:overflow-y-auto tw:tabular-nums">
        {ranges.map((range) => (
          <li key={range.from}>{datesText(range)}</li>
        ))}
      </ul>
    </Section>
  )
})

const KindFields = view<{ resource: Resource }>('production/kind-fields', ({ resource }, { translate }) => {
  const { tagType, address, department, quantity } = resource
  const fields = [
    { kind: 'tag/set', name: translate('resources.address', 'Address'), value: address?.trim() },
    { kind: 'tag/crew', name: translate('resources.department', 'Department'), value: department?.trim() },
    { kind: 'tag/extra', name: translate('resources.quantity', 'Quantity'), value: quantity },
  ]
  // Each field belongs to one tag type, so at most one is left. An address or department of
  // nothing but spaces is dropped after trimming, and so is a quantity of 0.
  const present = fields.filter(({ kind, value }) => kind === tagType && value)
  return (
    present.length > 0 && (
      <Figures columns={2}>
        {present.map(({ name, value }) => (
          <Figure key={name} name={name}>
            {value}
          </Figure>
        ))}
      </Figures>
    )
  )
})

/** Its number, its set and its day, as in every other list beside the page. */
const StripLine = view<{ id: Id }>('production/resource-strip', ({ id }, { subscribe, dispatch, translate }) => {
  const texts = subscribe('strip-texts', id)
  // A strip without an entry or a day is looked up under an empty id; when no day comes back, the
  // last column stays blank.
  const day = subscribe('day-entry', subscribe('strip-entry', id)?.dayId ?? '')
  if (!texts) return null
  const set = texts.set || translate('schedule.no-set', 'No set')
  // The row is pulled 2rem to the left and made 2rem wider to match, so the strip number stands in
  // the margin while the right edge stays in line. The aria-label gives number and set as one
  // phrase in place of the separate columns.
  return (
    <li>
      <button
        type="button"
        aria-label={`${translate('schedule.strip', 'Strip %1', [texts.number])} · ${set}`}
        className="tw:-ml-8 tw:grid tw:h-6.5 tw:w-[calc(100%+2rem)] tw:grid-cols-[24px_1fr_auto] tw:items-baseline tw:gap-x-2 tw:text-left tw:leading-6.5 tw:hover:underline tw:touch:h-11 tw:touch:leading-11"
        onClick={() => dispatch(event('focus-schedule-entity', { entityId: id }))}
      >
        <span className="tw:justify-self-end tw:text-xs tw:text-faint-foreground tw:tabular-nums">{texts.number}</span>
        <span className="tw:written tw:truncate" title={set}>
          {set}
        </span>
        <span className="tw:text-faint-foreground tw:tabular-nums">
          {day && translate('schedule.day-number', 'Day %1', [day.number])}
        </span>
      </button>
    </li>
  )
})

const Strips = view<{ boardId: Id; id: Id }>('production/resource-strips', ({ boardId, id }, context) => {
  const { subscribe, translate } = context
  const { stripIds } = useOf(subscribe, boardId, id)
  return (
    <Section
      name={translate('resources.column-strips', 'Strips')}
      value={stripIds.length}
      flag="resource-strips"
      usuallyOpen
    >
      {stripIds.length === 0 && (
        <p className="tw:text-muted-foreground">{translate('resources.no-strips', 'No strips on this board')}</p>
      )}
      <ul>
        {stripIds.map((stripId) => (
          <StripLine key={stripId} id={stripId} />
        ))}
      </ul>
    </Section>
  )
})

/** All that is known of somebody or something that a shoot needs. */
export const ResourceInspector = view<{ id: Id }>('production/resource-inspector', ({ id }, context) => {
  const { subscribe, translate } = context
  const boardId = subscribe('current-board-id')
  const resource = subscribe('resource', id)
  // A deleted resource passes this check as long as it is still found: it is shown with 'deleted'
  // in the heading and without the edit button.
  if (!resource || boardId === undefined) return null
  const { category, categoryNumber, availability = [], linkedResources = {}, description, deleted } = resource
  // A link may be stored on the other resource only, so all resources are searched for those that
  // name this one.
  const back = subscribe('resources').filter((other) => other.linkedResources?.[id])
  // Own links come first, and the Set drops those stored on both sides. If this one names B, while
  // B and C name it, the result is B, C.
  const linked = [...new Set([...Object.keys(linkedResources), ...back.map((other) => other.id)])]
  // Undefined when no breakdown tag has this category; the heading then leaves it out, as it does
  // with a missing number.
  const label = subscribe('breakdown-tags').find((each) => each.id === category)?.label
  // The two date sections read an empty summary differently: no available dates means 'Always', no
  // shoot dates means 'None yet'.
  return (
    <>
      <Heading
        title={
          <span className="tw:written tw:text-base">
            {shownName(resource) || translate('schedule.unnamed', 'Unnamed resource')}
          </span>
        }
        below={[label, categoryNumber, deleted && translate('resources.is-deleted', 'deleted')]
          .filter(Boolean)
          .join(' · ')}
        beside={
          <div className="tw:flex tw:shrink-0 tw:gap-1">
            {!deleted && <EditDetails id={id} />}
            <UiDropdown
              align="end"
              tooltip={translate('schedule.resource-menu', 'Options')}
              items={resourceMenu(context, id)}
            />
          </div>
        }
      />
      {description?.text.trim() && <p className="tw:written tw:text-xs tw:whitespace-pre-wrap">{description.text}</p>}
      <KindFields resource={resource} />
      <Section
        name={translate('resources.available-dates', 'Available dates')}
        value={datesSummary(translate, availability) ?? translate('resources.always', 'Always')}
        flag="resource-availability"
      >
        <Availability resourceId={id} />
      </Section>
      <ShootDates boardId={boardId} id={id} />
      <ContactSection resource={resource} />
      <Strips boardId={boardId} id={id} />
      <LinkedResources
        name={translate('resources.linked', 'Linked resources')}
        entityId={id}
        ids={linked}
        unavailable={[]}
        empty={translate('resources.none-linked', 'Nothing comes along with it.')}
        canUnlink={() => true}
        canBeMain={false}
      />
      <Attachments resource={resource} />
    </>
  )
})
