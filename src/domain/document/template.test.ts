/*
 * Turns a small script into a template and fills it again, with values and without.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph } from './builders'
import { richText } from './rich-text'
import { fillTemplate, templateParagraphs, templateVariables } from './template'

const heading = newParagraph('scene', {
  content: { text: 'EXT. {{ town }} - {{time}}' },
  sceneNumber: { number: 4 },
})
/**
 * The bold range 0 to 10 covers exactly {{{hero}}}, braces included.
 */
const action = newParagraph('action', {
  content: richText('{{{hero}}} arrives in {{town}}.', [{ start: 0, end: 10, attrs: { b: true } }]),
})
const template = templateParagraphs(newDocument('velmorapro', [heading, newParagraph('image'), action]))

test('a template keeps the text, without what belongs to its script alone', () => {
  expect(template.map(({ kind }) => kind)).toEqual(['scene', 'action'])
  expect(template[0]!.sceneNumber).toBeUndefined()
  // Names come without braces or blanks, and town counts once though both texts use it.
  expect(templateVariables(template)).toEqual(new Set(['town', 'time', 'hero']))
})

test('values stand in the marks of their variables, and are never filled themselves', () => {
  const [scene, line] = fillTemplate(template, { town: 'Bodø', hero: '{{town}}' })
  // There is no value for time, so its variable becomes empty text.
  expect(scene!.content).toEqual({ text: 'EXT. Bodø - ' })
  // The value {{town}} is not filled again, and its bold range shrinks to the value's 8
  // characters.
  expect(line!.content).toEqual(richText('{{town}} arrives in Bodø.', [{ start: 0, end: 8, attrs: { b: true } }]))
  expect(scene!.id).not.toBe(heading.id)
})

test('without values everything stays as it is written', () => {
  expect(fillTemplate(template).map(({ content }) => content)).toEqual([heading.content, action.content])
})
