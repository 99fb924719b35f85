import { type Paragraph, paragraphById } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { type AppDb, defineEvents, event, type NoParams } from '#page/core'
import { formatMenu, selectedParts } from '#page/editor'

declare module '#page/core' {
  interface Events {
    /** Centres what is selected, or takes that back where all of it is centred. */
    'toggle-centered': NoParams
    /** Alignment and spacing of the paragraph at the caret, in a menu at a point. */
    'show-paragraph-format': { position: readonly [x: number, y: number]; upward?: boolean }
  }
}

const field = keyText(['format', 'align'])

function targets(db: AppDb): Paragraph[] {
  const selected = selectedParts(db).map(({ paragraph }) => paragraph)
  const focused = paragraphById(db, db.ui.focusState?.paragraphId)
  return selected.length > 0 ? selected : focused ? [focused] : []
}

export const events = defineEvents({
  'show-paragraph-format': (context, { position, upward }) => {
    const paragraph = paragraphById(context.db, context.db.ui.focusState?.paragraphId)
    const { items = [] } = paragraph ? formatMenu(context, paragraph) : {}
    return { dispatch: [event('open-context-menu', { position, items, upward })] }
  },
  'toggle-centered': ({ db, read }) => {
    const paragraphs = targets(db)
    const allCentered = paragraphs.every(({ id }) => read('paragraph-format', id).align === 'center')
    // One whose element is centred has to say that it isn't.
    const back = (own: unknown) => (own === 'center' ? undefined : 'left')
    return {
      docOps: paragraphs.map(({ id, format }): ParagraphOp => {
        const old = format?.align
        return ['set-fields', { id, old: { [field]: old }, new: { [field]: allCentered ? back(old) : 'center' } }]
      }),
    }
  },
})
