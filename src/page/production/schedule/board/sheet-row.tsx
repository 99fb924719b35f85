/*
 * Draws one scene as a row of the board: the grip button with its number, then the same cells that
 * strips have, under the settings of the `sheet` view.
 */
import type { CSSProperties } from 'react'
import { view } from '#page/core'
import { cn } from '#page/kit'
import { gripState, rowClass, rowProps } from './row'
import { sheetMenu } from './row-menu'
import { SceneCells } from './scene-cells'
import type { RowProps } from './strip-row'
import { asRowHead } from './table-roles'

/** A whole scene; what is written here holds for all its strips that say nothing else. */
export const SheetRow = view<RowProps>('production/sheet-row', ({ boardId, id }, context) => {
  const { subscribe, translate } = context
  const texts = subscribe('strip-texts', id)
  // Nothing is drawn for an id without texts; the name and the cells below rely on them.
  if (!texts) return null
  const name = translate('schedule.sheet', 'Sheet %1', [texts.number])
  // `isFixed` keeps the row from being dragged, though it can still be chosen. The menu is a
  // function, so its state is read at the right click and not at each drawing.
  return (
    <div
      {...rowProps(context, { boardId, id, name, menu: () => sheetMenu(context, boardId, id), isFixed: true })}
      className={cn('board-row strip', rowClass(context, id), texts.omitted && 'omitted')}
      style={
        (subscribe('view-settings', 'sheet').hideColors
          ? {}
          : { '--strip': subscribe('strip-color', id) }) as CSSProperties
      }
    >
      <span {...asRowHead()}>
        <button type="button" data-grip aria-label={name} {...gripState(context, id)}>
          {texts.number}
        </button>
      </span>
      <SceneCells id={id} texts={texts} kind="sheet" />
    </div>
  )
})
