/*
 * Answers a suggestion on an outline beat in each of the four ways and compares the beat list and
 * marker left after the operations are applied.
 */
import { expect, test } from 'vitest'
import { applyOps } from '#domain/operations'
import { resolveSuggestionOps, type SuggestionMarker } from './suggestions'
import type { DocumentState } from './types'

const now = 5

const after = (kind: SuggestionMarker['kind'], accepted: boolean) => {
  // The beat is in the outline's list and not in the main order, so a removal has to find the
  // right list.
  const state: DocumentState = {
    document: {
      order: ['scene'],
      outline: { beats: ['beat'] },
      paragraphs: {
        scene: { id: 'scene', kind: 'scene' },
        beat: { id: 'beat', kind: 'outline/beat', suggestion: { kind } },
      },
    },
  }
  const ops = resolveSuggestionOps(state, 'beat', accepted ? { accepted, now } : { accepted })
  const { outline, paragraphs } = applyOps(state, ops).document!
  return { ids: outline?.beats, suggestion: paragraphs['beat']?.suggestion }
}

test('an accepted suggestion is done, a refused one leaves no trace', () => {
  expect(after('add', true)).toEqual({ ids: ['beat'], suggestion: { kind: 'add', acceptedAt: now } })
  expect(after('add', false)).toEqual({ ids: [], suggestion: undefined })
  // The marker is undefined because the paragraph is gone; below, the beat stays and only its
  // marker is cleared.
  expect(after('remove', true)).toEqual({ ids: [], suggestion: undefined })
  expect(after('remove', false)).toEqual({ ids: ['beat'], suggestion: undefined })
})
