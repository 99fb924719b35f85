/*
 * Demonstrates dragging in five arrangements: between two lists, onto another row, between
 * columns, along a line, and with a picture of its own. In each of them dragSource makes an
 * element draggable under a kind. In the first four a dropArea names the kinds it takes, and its
 * drop handler computes the new order from the dragged ids and the place, then stores it in React
 * state. The kind, the `takes` entry, the `rows` value and the data attribute on the row share one
 * word per sample, so they have to change together.
 */
import { useState } from 'react'
import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { carryName, cn, dragSource, dropArea, isDragged, movedTo, WindowedList } from '#page/kit'
import { Sample, Section } from '../frame'

/**
 * `sort` picks the row's look; `id` repeats the key under which the strip is stored.
 */
interface Strip {
  id: Id
  name: string
  sort: 'strip' | 'day' | 'banner'
}

const places = ['TOLL HOUSE', 'SEABED ROAD', 'FERRY, AGROUND', 'NET LOFT']

/**
 * Builds 400 entries, strip-0 to strip-399. Every tenth is a day: index 9 gives 'End of day 1' and
 * index 399 'End of day 40'. Banners fall on 5, 30, 55 and so on; those indexes end in 0 or 5,
 * never in 9, so the two tests can't both match. The rest are numbered from their index, so index
 * 0 is '1 EXT. TOLL HOUSE', and the number 10 is skipped because a day stands there.
 */
const strips: Readonly<Record<Id, Strip>> = Object.fromEntries(
  Array.from({ length: 400 }, (_, index): [Id, Strip] => {
    const id = `strip-${index}`
    if (index % 10 === 9) return [id, { id, sort: 'day', name: `End of day ${(index + 1) / 10}` }]
    if (index % 25 === 5) return [id, { id, sort: 'banner', name: 'Company move' }]
    return [id, { id, sort: 'strip', name: `${index + 1} ${index % 2 ? 'INT.' : 'EXT.'} ${places[index % 4]}` }]
  }),
)

/**
 * Needs one entry for each `sort`, since StripRow indexes it directly.
 */
const looks = {
  strip: 'tw:bg-light-ui-off',
  day: 'tw:bg-foreground tw:text-page',
  banner: 'tw:font-semibold',
} as const

interface StripRowProps {
  id: Id
  chosen: ReadonlySet<Id>
  onChoose: (id: Id, more: boolean) => void
}

/**
 * Looks its strip up by id, so an id that isn't a key of `strips` throws while rendering. The
 * choice itself belongs to the parent, because both lists share it.
 */
const StripRow = view<StripRowProps>('kit/strip-row', ({ id, chosen, onChoose }, context) => {
  const { name, sort } = strips[id]!
  // Dragging a chosen strip takes the whole choice along, in the order it was chosen; dragging any
  // other takes that strip alone and leaves the choice as it is. The dragSource props are spread
  // last, so they win over an earlier prop of the same name.
  return (
    <button
      type="button"
      data-strip={id}
      aria-pressed={chosen.has(id)}
      className={cn(
        'tw:written tw:block tw:h-6 tw:w-full tw:border-b tw:border-page tw:px-3 tw:text-xs',
        looks[sort],
        chosen.has(id) && 'tw:inset-ring-2 tw:inset-ring-mark',
        isDragged(id) && 'tw:opacity-50',
      )}
      onClick={({ ctrlKey, metaKey }) => onChoose(id, ctrlKey || metaKey)}
      {...dragSource(context, { kind: 'strip', id, name, ids: () => (chosen.has(id) ? [...chosen] : [id]) })}
    >
      {name}
    </button>
  )
})

const Strips = view('kit/strips', () => {
  // Keys like 'strip-0' keep their insertion order, so the board starts with strip-0 to strip-396
  // and the inbox with the last three. Each id belongs to exactly one list.
  const [board, setBoard] = useState<readonly Id[]>(Object.keys(strips).slice(0, -3))
  const [inbox, setInbox] = useState<readonly Id[]>(Object.keys(strips).slice(-3))
  const [chosen, setChosen] = useState<ReadonlySet<Id>>(new Set())
  // A plain click leaves one strip chosen. With `more` the id is added, and adding one that is
  // already there changes nothing. A new Set is needed for React to see the change.
  const choose = (id: Id, more: boolean) => setChosen(new Set(more ? [...chosen, id] : [id]))
  // A function that returns an element, not a component: a component defined in here would be a
  // new type on each render and would remount its rows. It sets no key, so the callers supply one.
  const row = (id: Id) => <StripRow id={id} chosen={chosen} onChoose={choose} />
  const without = (order: readonly Id[], ids: readonly Id[]) => order.filter((id) => !ids.includes(id))
  return (
    <>
      <Sample name="400 rows; with Ctrl or Command several are chosen">
        <div
          role="group"
          aria-label="First unit"
          className="tw:h-80 tw:w-80"
          ref={dropArea({
            takes: ['strip'],
            rows: 'strip',
            // The choice can span both lists, so a drop always updates both: the ids are placed
            // here and taken out of the other list. For ids that were already here the filter
            // removes nothing.
            drop: ({ ids }, place) => {
              setBoard(movedTo(board, ids, place))
              setInbox(without(inbox, ids))
            },
          })}
        >
          <WindowedList items={board} itemKey={(_index, id) => id} renderItem={(_index, id) => row(id)} />
        </div>
      </Sample>
      <Sample name="Another list, also when it is empty">
        <div
          role="group"
          aria-label="Unscheduled"
          className="tw:h-80 tw:w-60 tw:rounded-md tw:border tw:data-drop-here:bg-light-ui-off"
          ref={dropArea({
            takes: ['strip'],
            rows: 'strip',
            // The mirror image of the board's drop. Leaving out the second call would show a strip
            // in both lists.
            drop: ({ ids }, place) => {
              setInbox(movedTo(inbox, ids, place))
              setBoard(without(board, ids))
            },
          })}
        >
          {inbox.map((id) => (
            <div key={id}>{row(id)}</div>
          ))}
        </div>
      </Sample>
    </>
  )
})

/**
 * A prop's name is its id, its React key and its text at once, so names have to be unique.
 */
const Merging = view('kit/merging', (_props, context) => {
  const [props, setProps] = useState(['Kettle', 'Tea kettle', 'Ledger', 'Stove, lit'])
  return (
    <Sample name="One into another">
      <ul
        aria-label="Props"
        className="tw:w-48"
        ref={dropArea({
          takes: ['prop'],
          rows: 'prop',
          // Offers a side only over a row. The drop needs that row: without a rowId it would
          // filter the dragged prop out and join it to nothing.
          sides: (_dragged, { rowId }) => (rowId ? ['inside'] : []),
          // Removes the dragged prop, then renames the row it landed on. 'Kettle' dropped on 'Tea
          // kettle' leaves 'Tea kettle + Kettle', 'Ledger' and 'Stove, lit', and the joined name
          // is the new id.
          drop: ({ ids }, { rowId }) =>
            setProps(
              props
                .filter((prop) => !ids.includes(prop))
                .map((prop) => (prop === rowId ? [prop, ...ids].join(' + ') : prop)),
            ),
        })}
      >
        {props.map((prop) => (
          <li key={prop} data-prop={prop}>
            <button
              type="button"
              className={cn(
                'tw:w-full tw:px-2 tw:py-1 tw:in-data-drop-here:bg-ui-off',
                isDragged(prop) && 'tw:opacity-50',
              )}
              {...dragSource(context, { kind: 'prop', id: prop, name: prop })}
            >
              {prop}
            </button>
          </li>
        ))}
      </ul>
    </Sample>
  )
})

const Days = view('kit/drag-days', (_props, context) => {
  // A set is removed by name from the other days, so a name may occur only once in the whole week.
  const [days, setDays] = useState<Readonly<Record<string, readonly string[]>>>({
    Monday: ['Tide office', 'Ferry'],
    Tuesday: ['Chapel'],
    Wednesday: [],
  })
  return (
    <Sample name="Columns">
      <div
        className="tw:flex tw:gap-3"
        ref={dropArea({
          takes: ['set'],
          rows: 'set',
          // One pass handles source and target. 'Ferry' dropped on Wednesday leaves Monday with
          // 'Tide office', Tuesday with the same sets and Wednesday with 'Ferry'. columnId has to
          // equal a key of `days`, which is what data-column holds; with no match the set would
          // vanish from every day. The keys keep their order, so the columns don't move.
          drop: ({ ids }, place) =>
            setDays(
              Object.fromEntries(
                Object.entries(days).map(([day, sets]) => [
                  day,
                  day === place.columnId ? movedTo(sets, ids, place) : sets.filter((set) => !ids.includes(set)),
                ]),
              ),
            ),
        })}
      >
        {Object.entries(days).map(([day, sets]) => (
          <section
            key={day}
            data-column={day}
            aria-label={day}
            className="tw:h-40 tw:w-32 tw:rounded-md tw:bg-light-ui-off tw:p-2 tw:data-drop-here:bg-ui-off"
          >
            <h3 className="tw:text-xs">{day}</h3>
            {sets.map((set) => (
              <button
                key={set}
                type="button"
                data-set={set}
                className={cn(
                  'tw:mt-2 tw:block tw:w-full tw:rounded-sm tw:bg-page tw:p-2',
                  isDragged(set) && 'tw:opacity-50',
                )}
                {...dragSource(context, { kind: 'set', id: set, name: set })}
              >
                {set}
              </button>
            ))}
          </section>
        ))}
      </div>
    </Sample>
  )
})

/**
 * The chips lie in a row, hence `across`. There is a single list, so movedTo alone gives the new
 * order.
 */
const Chips = view('kit/drag-chips', (_props, context) => {
  const [columns, setColumns] = useState<readonly string[]>(['Set', 'Synopsis', 'Cast', 'Pages'])
  return (
    <Sample name="Beside each other">
      <div
        role="group"
        aria-label="Shown columns"
        className="tw:flex tw:gap-2"
        ref={dropArea({
          takes: ['chip'],
          rows: 'chip',
          across: true,
          drop: ({ ids }, place) => setColumns(movedTo(columns, ids, place)),
        })}
      >
        {columns.map((column) => (
          <button
            key={column}
            type="button"
            data-chip={column}
            className="tw:rounded-md tw:bg-light-ui-off tw:px-2 tw:py-1"
            {...dragSource(context, { kind: 'chip', id: column, name: column })}
          >
            {column}
          </button>
        ))}
      </div>
    </Sample>
  )
})

/**
 * None of the drop areas here takes the kind 'person', so this sample shows only what is carried,
 * which `picture` determines.
 */
const Part = view('kit/drag-part', (_props, context) => (
  <Sample name="Drag me by my name">
    <button
      type="button"
      data-testid="drag"
      className="tw:rounded-md tw:bg-light-ui-off tw:p-3"
      {...dragSource(context, { kind: 'person', id: 'ines', name: 'Ines', picture: carryName })}
    >
      Ines and all that belongs to her
    </button>
  </Sample>
))

export const Dragging = () => (
  <Section title="Dragging">
    <Strips />
    <Merging />
    <Days />
    <Chips />
    <Part />
  </Section>
)
