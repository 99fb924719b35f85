import { type OrderPath, paragraphById, paragraphPlainText, richtextKeys, type SelectedPart } from '#domain/document'
import type { AppDb } from '#page/core'
import { selectedParts } from './block-selection'

/** The text that is selected, in one paragraph or over several. */
export function selectedText(db: AppDb): { orderPath: OrderPath; parts: readonly SelectedPart[] } | undefined {
  const { blockSelection, focusState } = db.ui
  if (blockSelection?.active) return { orderPath: blockSelection.orderPath, parts: selectedParts(db) }
  const paragraph = paragraphById(db, focusState?.paragraphId)
  if (!focusState || !paragraph || focusState.length === 0 || focusState.offset === 'end') return undefined
  const { orderPath, field, offset, length } = focusState
  const isWhole = richtextKeys(paragraph).length === 1 && length >= paragraphPlainText(paragraph, field).length
  return { orderPath, parts: [{ paragraph, spans: [{ field, start: offset, end: offset + length }], isWhole }] }
}
