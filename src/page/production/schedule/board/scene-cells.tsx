/*
 * Draws the cells of one strip or sheet in the order that `strip-columns` gives for the kind of
 * view. `stripColumns` turns the texts into what a column says, and `columns` tells how it is
 * labelled and whether it can be typed in. A column without `typed` becomes a plain span, the
 * others become a `Cell` whose changes go out through `dispatch`.
 */
import type { Id } from '#domain/ids'
import { durationText, type SavedViewKind, type StripTexts, stripColumns } from '#domain/schedule'
import { view } from '#page/core'
import { cn, UiIcon } from '#page/kit'
import { Cell } from './cell'
import { pinnedAt } from './column-layout'
import { columns } from './columns'
import { Eighths } from './texts'

interface SceneCellsProps {
  /** A strip, or a whole scene. */
  id: Id
  texts: StripTexts
  kind: SavedViewKind
}

/** All that stands behind the number, in the columns that are shown. */
export const SceneCells = view<SceneCellsProps>('production/scene-cells', ({ id, texts, kind }, context) => {
  const { subscribe, dispatch, translate } = context
  const { pinnedColumns, showSetLocation } = subscribe('view-settings', kind)
  // Subscribed to only while the view shows set locations; the address is then appended to the
  // set's text.
  const address = showSetLocation ? subscribe('set-address', id) : undefined
  return subscribe('strip-columns', kind).map((key) => {
    const { label, typed, written } = columns[key]!
    const isPinned = pinnedColumns?.[key] === true
    const className = cn(written && 'tw:written', key, isPinned && 'pinned')
    const place = isPinned ? { style: pinnedAt(key) } : {}
    const said = stripColumns[key](texts)
    const shown = key === 'set' && address ? `${said}, ${address}` : said
    if (!typed)
      return (
        <span key={key} role="cell" className={className} title={shown} {...place}>
          {shown}
        </span>
      )
    // Only these two columns can differ from the script; where they do, a warning stands before
    // the value.
    const scriptSays = key === 'intExt' || key === 'timeOfDay' ? texts.scriptSays[key] : undefined
    // A duration of zero counts as none. The estimate appears with a tilde, but `typed` below
    // still receives the plain text, so the estimate is not handed over as something typed.
    const isEstimate = key === 'time' && !texts.shootDuration && !texts.omitted
    return (
      <Cell
        key={key}
        id={id}
        column={key}
        className={className}
        {...place}
        text={isEstimate ? `~${durationText(texts.estimate)}` : shown}
        {...(key === 'pages' && { shown: <Eighths eighths={texts.eighths} /> })}
        {...(scriptSays !== undefined && {
          shown: (
            <>
              <UiIcon
                className="otherwise"
                size={12}
                icon="phosphor/warning"
                tooltip={translate('schedule.script-says', 'The script says %1.', [scriptSays])}
              />
              {shown}
            </>
          ),
        })}
        typed={shown}
        label={label(translate)}
        {...typed(dispatch, id)}
      />
    )
  })
})
