/*
 * Follows a template from the script it is taken from to the script that uses it. A small template
 * made at the top serves the tests on keeping, filling and copying text; the last test builds a
 * planned script with a note and imports its beats and notes. Imported paragraphs get new ids, so
 * results are compared by title, kind or content.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph, richText } from '#domain/document'
import { applyOps } from '#domain/operations'
import { readBoard, templateBeats } from '#domain/outline'
import { fillTemplate, importTemplateOps, templateNotes, templateParagraphs, templateVariables } from './template'

/**
 * One variable is written with spaces inside its braces and one without; both names are trimmed.
 * The scene number is there to be dropped.
 */
const heading = newParagraph('scene', {
  content: { text: 'EXT. {{ town }} - {{time}}' },
  sceneNumber: { number: 4 },
})
/**
 * The bold range covers exactly the ten characters of "{{{hero}}}", so the value put there must be
 * bold over its own length.
 */
const action = newParagraph('action', {
  content: richText('{{{hero}}} arrives in {{town}}.', [{ start: 0, end: 10, attrs: { b: true } }]),
})
const template = templateParagraphs(newDocument('velmorapro', [heading, newParagraph('image'), action]))

test('a template keeps the text, without what belongs to its script alone', () => {
  expect(template.map(({ kind }) => kind)).toEqual(['scene', 'action'])
  expect(template[0]!.sceneNumber).toBeUndefined()
  expect(templateVariables(template)).toEqual(new Set(['town', 'time', 'hero']))
})

test('values stand in the marks of their variables, and are never filled themselves', () => {
  // "time" has no value and becomes empty text. The value of "hero" looks like a variable itself,
  // but matches are taken from the original text, so it stays as it is, bold from 0 to 8.
  const [scene, line] = fillTemplate(template, { town: 'Bodø', hero: '{{town}}' })
  expect(scene!.content).toEqual({ text: 'EXT. Bodø - ' })
  expect(line!.content).toEqual(richText('{{town}} arrives in Bodø.', [{ start: 0, end: 8, attrs: { b: true } }]))
  expect(scene!.id).not.toBe(heading.id)
})

test('without values everything stays as it is written', () => {
  expect(fillTemplate(template).map(({ content }) => content)).toEqual([heading.content, action.content])
})

test('an open script takes over the plan and the notes of a template', () => {
  const [toll, road, gulls] = ['The toll', 'The road', 'The gulls'].map((title) =>
    newParagraph('outline/beat', { title: { text: title } }),
  )
  const inner = newParagraph('general', { content: { text: 'Six-oh-four.' } })
  const note = newParagraph('document/note', { title: { text: 'Tides' }, order: [inner.id] })
  const planned = [toll, road, gulls, note, inner].map((paragraph) => [paragraph!.id, paragraph!] as const)
  const script = newDocument('velmorapro', [
    newParagraph('scene', { beatId: toll!.id }),
    newParagraph('scene', { beatId: road!.id }),
  ])
  // No scene begins the third beat, which is why it is expected in the inbox after the import. The
  // inner paragraph is reached through its note's order, not through the list of notes.
  const source = {
    ...script,
    paragraphs: { ...script.paragraphs, ...Object.fromEntries(planned) },
    outline: { beats: [toll!.id, road!.id, gulls!.id] },
    notes: [note.id],
  }
  const texts = { beats: templateBeats(source), notes: templateNotes(source) }
  const open = { document: newDocument('velmorapro', [heading]) }
  const { document } = applyOps(open, importTemplateOps(open, 'velmorapro', texts))
  const title = (id: string) => document?.paragraphs[id]?.title?.text
  const { acts, inbox } = readBoard({ document: document! })
  expect(acts.flatMap(({ beats }) => beats).map(title)).toEqual(['The toll', 'The road'])
  expect(inbox.map(title)).toEqual(['The gulls'])
  // The open script has a written heading, so that stays in front and the headings for the beats
  // go to the end.
  expect(document?.order[0]).toBe(heading.id)
  const [own] = document!.notes!.map((id) => document!.paragraphs[id]!)
  expect(own!.order!.map((id) => document!.paragraphs[id]!.content)).toEqual([inner.content])

  // A single scene without text counts as unwritten and is removed once the template's text is in.
  // With a script given, beats get no headings, so two paragraphs remain.
  const empty = { document: newDocument('velmorapro', [newParagraph('scene')]) }
  const filled = applyOps(empty, importTemplateOps(empty, 'velmorapro', { ...texts, script: template }))
  expect(filled.document?.order.map((id) => filled.document?.paragraphs[id]?.kind)).toEqual(['scene', 'action'])
})
