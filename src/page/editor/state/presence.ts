/*
 * Turns the selections that collaborators have into carets of one paragraph, or of one of its
 * fields, and these into decorations. `carets-in` filters what `remote-selections` reads from the
 * interface state; othersSelections draws only carets with a length, coloured by the function it
 * is given.
 */
import { cursorColors } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { at, defineSubscriptions } from '#page/core'
import type { TextDecoration } from '../fields/decorations-plugin'

type CursorColor = keyof typeof cursorColors

interface CaretOfOther {
  accountId: Id
  /** Where the selection ends, or the caret is. */
  offset: number
  length: number
}

declare module '#page/core' {
  interface Subscriptions {
    'remote-selections': () => AppDb['ui']['remoteSelections']
    /** Of one of its texts, or of all. */
    'carets-in': (paragraphId: Id, field?: string) => readonly CaretOfOther[]
    'collaborator-color': (accountId: Id) => CursorColor
  }
}

const isCursorColor = (color: string | undefined): color is CursorColor =>
  color !== undefined && Object.hasOwn(cursorColors, color)

/** What collaborators have selected, each in their colour. */
export const othersSelections = (
  carets: readonly CaretOfOther[],
  colorOf: (accountId: Id) => CursorColor,
): TextDecoration[] =>
  carets.flatMap(({ accountId, offset, length }) =>
    length > 0
      ? [{ start: offset - length, end: offset, className: `selected-by-other collab-${colorOf(accountId)}` }]
      : [],
  )

export const nobody: readonly CaretOfOther[] = []

export const subscriptions = defineSubscriptions({
  'remote-selections': () => at('ui', 'remoteSelections'),
  'collaborator-color': (accountId) => (subscribe) => {
    // An unknown account, or a colour that is no key of cursorColors, gives blue.
    const color = subscribe('account-by-id', accountId)?.color
    return isCursorColor(color) ? color : 'blue'
  },
  'carets-in': (paragraphId, field) => {
    let last = nobody
    return (subscribe) => {
      // The offset moves from start to end here: a selection at 4 with length 3 becomes 7, and is
      // drawn from 4 to 7.
      const next = Object.entries(subscribe('remote-selections') ?? {}).flatMap(([accountId, selection]) =>
        selection?.paragraphId === paragraphId && (field === undefined || field === (selection.field ?? 'content'))
          ? [{ accountId, offset: selection.offset + selection.length, length: selection.length }]
          : [],
      )
      // While the contents are equal the earlier array is returned, so its identity changes only
      // with them.
      if (!equal(last, next)) last = next.length ? next : nobody
      return last
    }
  },
})
