/*
 * Runs one rename over a small script, applies the completed operations, and compares the texts
 * that come out. The script holds cues in capitals, a cue with a space before it, a longer name
 * and a dual paragraph, so that each way of matching shows.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph, paragraphsOfOrder } from '#domain/document'
import { applyOps, completeOps } from '#domain/operations'
import { renameCuesOps } from '.'

test('cues take a new name, whatever stands in brackets behind it; what only mentions somebody stays', () => {
  const line = (kind: string, text: string) => newParagraph(kind, { content: { text } })
  const bold = { text: 'INES', ranges: [{ start: 0, end: 4, attrs: { b: true } as const }] }
  const state = {
    document: newDocument('velmorapro', [
      line('action', 'Ines waits.'),
      newParagraph('character', { content: bold }),
      line('character', ' ines (V.O.)'),
      line('dialogue', 'Ines'),
      line('character', 'INES VARGA'),
      newParagraph('dual', {
        character: { text: 'TOM' },
        content: { text: 'Ines!' },
        rightCharacter: { text: "INES (CONT'D)" },
        rightContent: { text: 'No.' },
      }),
    ]),
  }
  const ops = renameCuesOps(state, 'Ines', 'Marta Roy')
  const after = applyOps(state, completeOps(state, ops))
  const said = paragraphsOfOrder(after).flatMap(({ content, character, rightCharacter }) =>
    [character, rightCharacter, content].flatMap((text) => text ?? []),
  )
  // Texts are gathered as left cue, right cue, then content, so both cues of the dual paragraph
  // stand before its speech.
  expect(said.map(({ text }) => text)).toEqual([
    ...['Ines waits.', 'MARTA ROY', ' Marta Roy (V.O.)', 'Ines', 'INES VARGA'],
    ...['TOM', "MARTA ROY (CONT'D)", 'Ines!'],
  ])
  // The bold range grows from four letters to the nine of MARTA ROY.
  expect(said[1]!.ranges).toEqual([{ start: 0, end: 9, attrs: { b: true } }])
})
