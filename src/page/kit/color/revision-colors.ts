import { revisionColors } from '#domain/document'
import { type Id, newId } from '#domain/ids'
import { colorLabel } from './colors'

/** What revisions are called after the white pages: every colour, then all of them again with a number. */
export const revisionColorList = (): { id: Id; label: string; color: string }[] =>
  [1, 2, 3].flatMap((round) =>
    revisionColors
      .filter((color) => color !== 'white')
      .map((color) => ({ id: newId(), color, label: colorLabel(color) + (round > 1 ? ` ${round}` : '') })),
  )
