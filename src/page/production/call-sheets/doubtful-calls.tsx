import type { ComposedPages } from '#domain/reports/call-sheet'
import { clockText } from '#domain/schedule'
import { view } from '#page/core'
import { UiIcon } from '#page/kit'
import { styleIn } from './placing'

/** Beside calls to which somebody can't come, or would come late. No paper has them: they are mended before it is printed. */
export const DoubtfulCalls = view<{ composed: ComposedPages; sheet: number }>(
  'production/doubtful-calls',
  ({ composed: { places, writables, sheets }, sheet }, { translate }) =>
    places.map((place) => {
      const { missed, isAway } = writables.get(place.id) ?? {}
      if (!(missed || isAway) || place.sheet !== sheet) return null
      const text = [
        isAway && translate('call-sheet.away', 'Not available on this day.'),
        missed &&
          translate('call-sheet.late-call', 'Scene %1 begins at %2 already.', [missed.scene, clockText(missed.start)]),
      ]
        .filter(Boolean)
        .join(' ')
      return (
        <span
          key={place.id}
          className="tw:pointer-events-none tw:absolute tw:flex tw:justify-end tw:text-warn"
          style={styleIn(place, { x: 0, y: 0, ...sheets[sheet]! })}
        >
          <UiIcon className="tw:pointer-events-auto" icon="phosphor/warning" size={14} tooltip={text} />
        </span>
      )
    }),
)

/** The same over the pages that the export dialog shows. */
export const ExportedCalls = view<{ sheet: number }>('production/exported-calls', ({ sheet }, { subscribe }) => {
  const composed = subscribe('exported-call-sheet')
  return composed && <DoubtfulCalls composed={composed} sheet={sheet} />
})
