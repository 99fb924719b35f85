import type { Id } from '#domain/ids'
import { durationText, type StripTexts } from '#domain/schedule'
import { event, view } from '#page/core'
import { cn } from '#page/kit'
import { Cell } from './cell'
import { columns } from './columns'
import { Eighths } from './texts'

interface SceneCellsProps {
  /** A strip, or a whole scene. */
  id: Id
  texts: StripTexts
}

/** All that stands behind the number, in the columns that are shown. */
export const SceneCells = view<SceneCellsProps>('production/scene-cells', ({ id, texts }, context) => {
  const { subscribe, dispatch, translate } = context
  return subscribe('board-columns').map((key) => {
    const { label, text, field, read, written } = columns[key]!
    const className = cn(written && 'tw:written', key === 'pages' && 'pages')
    const shown = text(texts)
    if (!field || !read)
      return (
        <span key={key} className={className} title={shown}>
          {shown}
        </span>
      )
    const isEstimate = key === 'time' && !texts.shootDuration && !texts.omitted
    return (
      <Cell
        key={key}
        id={id}
        column={key}
        className={className}
        text={isEstimate ? `~${durationText(texts.estimate)}` : shown}
        {...(key === 'pages' && { shown: <Eighths eighths={texts.eighths} /> })}
        typed={shown}
        label={label(translate)}
        read={read}
        save={(value) => dispatch(event('edit-schedule-field', { entityId: id, field, value }))}
      />
    )
  })
})
