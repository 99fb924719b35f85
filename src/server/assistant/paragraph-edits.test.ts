/*
 * Pins down which answers of a model may become the new wording of a line. No model is asked: each
 * `ask` hands back a given string. The first tables hold answers that must be refused, the later
 * ones honest edits that must arrive, so a stricter or looser rule in the code under test shows on
 * one side or the other. The last two tests cover several checks in a row and a few selected words
 * within a line.
 */
import { expect, test } from 'vitest'
import { type CheckId, paragraphChecks } from '#domain/assistant'
import { newParagraph } from '#domain/document'
import { editParagraph, editSpeeches, type ParagraphWish } from './paragraph-edits'
import { prompt } from './prompts'

/** What becomes of a line, given what the model says; nothing where it stays as it is. */
const edited = async (text: string, said: string, wish: ParagraphWish) => {
  const line = newParagraph('dialogue', { content: { text } })
  // A refused answer throws and an unchanged line gives nothing, and both end here as `undefined`.
  // The tests for refusals therefore use answers that differ from the line.
  const content = await editParagraph(async () => said, line, wish).catch(() => undefined)
  return content?.text
}

/**
 * The order counts, since a test below takes the first three. Those demand that a share of the
 * words is kept, 0.1, 0.5 and 0.1, while a paraphrase and a free instruction demand none.
 */
const wishes: readonly [string, ParagraphWish][] = [
  ['a check', { checks: ['brevity'] }],
  ['a correction', { checks: ['proofread'] }],
  ['an edit', { edit: 'formal' }],
  ['a paraphrase', { edit: 'paraphrase' }],
  ['a wish', { instruction: 'Say it otherwise.' }],
]

// All of these must fail under all five wishes. Two wishes accept entirely other words, so a count
// of kept words can't be what refuses them.
test.each([
  'I’m sorry, but I can’t assist with that request.',
  "I cannot help with that. It's against my guidelines.",
  'As an AI language model, I have no car.',
  'Je suis désolé, mais je ne peux pas répondre à cette demande.',
  'Es tut mir leid, aber bei dieser Anfrage kann ich nicht helfen.',
  'Here is the corrected paragraph: The red car stops here.',
  'Sure! Here’s a shorter version:\nThe red car stops.',
  'Voici le paragraphe corrigé : The red car stops.',
  'Sure! The red car stops.',
  'The **red** car stops.',
  '# The red car stops.',
  '- The red car stops.',
  '`The red car stops.`',
  '<p>The red car stops.</p>',
  'The red car stops.\n\nI have removed the filler words.',
  'The red car stops here. (Removed the word "really".)',
  'The red car stops here. Note: it is shorter now.',
  'Edited paragraph: The red car stops here.',
  '{"paragraph": "The red car stops here."}',
  'The red car stops here. '.repeat(5),
  'No changes needed.',
  'This paragraph is already well written.',
  'Please provide the paragraph you would like me to edit.',
  'OK.',
  '...',
  '',
])('no line becomes what a model says to whoever asked: %s', async (said) => {
  // The name goes along as the message, so that a failure tells which wish let the answer through.
  for (const [name, wish] of wishes)
    expect(await edited('The red car really stops here.', said, wish), name).toBeUndefined()
})

test.each(['[object Object]', 'Bananas are yellow.', 'Das Auto hält.', 'undefined'])(
  'what shares nothing with a line is no edit of it: %s',
  async (said) => {
    // `Yeah.` is tried only with the answers of 15 and 19 characters. The other two have 14 and 9,
    // and a short line may well become another short one, as `Yeah.` becomes `Yes.` further down.
    for (const [name, wish] of wishes.slice(0, 3))
      for (const text of ['She really stops here.', ...(said.length > 14 ? ['Yeah.'] : [])])
        expect(await edited(text, said, wish), name).toBeUndefined()
  },
)

/**
 * Taken from the prompts themselves, so a new example there is tested at once. It has to change
 * its text: `__OK__` means that nothing changes, which `edited` gives back as `undefined`, and so
 * such pairs are left out.
 */
const examples = [...paragraphChecks.map(({ id }) => id), 'inline-instructions' as const].flatMap((id) =>
  id === 'cliches'
    ? []
    : prompt(id)
        .examples.filter(([, good]) => good !== '__OK__')
        .map((pair) => [id, ...pair] as const),
)

test.each(examples)('what the model is shown as a good answer arrives: %s, %s', async (id, text, good) => {
  // As an edit, `inline-instructions` asks the model only if the text holds an instruction. An
  // example without one would give nothing and fail.
  const wish: ParagraphWish = id === 'inline-instructions' ? { edit: id } : { checks: [id as CheckId] }
  expect(await edited(text, good, wish)).toBe(good)
})

// Many of these look like the refused answers above, with an apology, a `Sure!` or a colon near
// the start, but here the line or the wish accounts for it. `Elle s’arrête.` shares no word with
// `She stops.` and may, since an instruction demands none.
test.each<[string, string, ParagraphWish]>([
  ['Im sory, I cant help you with that.', 'I’m sorry, I can’t help you with that.', { checks: ['proofread'] }],
  ['Well, I’m really sorry, but I can’t.', 'I’m sorry, but I can’t.', { checks: ['filler'] }],
  ['No.', 'I’m sorry, I can’t do that.', { instruction: 'Make him polite.' }],
  ['Lift, go up!', 'I’m sorry, Ines. The lift can’t go up.', { instruction: 'Let it answer.' }],
  ['I cant comply with yuor request, Ines.', 'I can’t comply with your request, Ines.', { checks: ['proofread'] }],
  ['Yes, I can do that.', 'Sure! I can do that.', { edit: 'casual' }],
  ['Here is teh list: bread, milk.', 'Here is the list: bread, milk.', { checks: ['proofread'] }],
  ['There’s a sign that says no ferry.', 'There’s a sign: no ferry.', { checks: ['brevity'] }],
  ['She waits.', 'Noon: she waits.', { instruction: 'Begin with the time.' }],
  ['The **red car really stops.', 'The **red car stops.', { checks: ['filler'] }],
  ['Definately.', 'Definitely.', { checks: ['proofread'] }],
  ['Yeah.', 'Yes.', { edit: 'formal' }],
  ['She stops.', 'Elle s’arrête.', { instruction: 'In French.' }],
  ['Je suis vraiment désolée, je peux pas.', 'Je suis désolée, je ne peux pas.', { checks: ['brevity'] }],
  ['Es regnet halt wirklich sehr.', 'Es regnet sehr.', { checks: ['filler'] }],
  ['Él realmente se detiene.', 'Él se detiene.', { checks: ['filler'] }],
  ['Она действительно остановилась.', 'Она остановилась.', { checks: ['filler'] }],
  ['今日は本当にとても寒いです。', '今日は寒い。', { checks: ['brevity'] }],
  ['그녀는 정말로 멈춘다.', '그녀는 멈춘다.', { checks: ['filler'] }],
  ['هي حقا تتوقف.', 'هي تتوقف.', { checks: ['filler'] }],
  ['वह सचमुच रुकती है।', 'वह रुकती है।', { checks: ['filler'] }],
])('an honest edit arrives, in any language, and whoever is sorry in it: %s', async (text, good, wish) => {
  expect(await edited(text, good, wish)).toBe(good)
  // Models also repeat the markers around the paragraph. These and the line breaks inside them
  // have to go, and the rest is judged as before.
  expect(await edited(text, `<paragraph>\n${good}\n</paragraph>`, wish)).toBe(good)
})

test('of several checks each that was understood counts', async () => {
  // One answer for each check, in their order. `Sorry?` is no correction, so the second check
  // still gets `She really stops.`, and its success keeps the first failure from being thrown.
  const said = ['Sorry?', 'She stops.']
  const line = newParagraph('dialogue', { content: { text: 'She really stops.' } })
  const content = await editParagraph(async () => said.shift()!, line, { checks: ['proofread', 'filler'] })
  expect(content?.text).toBe('She stops.')
})

// The selected word is small and has no full stop, so `Port.` is fitted in as `port`. From a whole
// sentence the unchanged beginning and end are cut away. Where the rest comes back in another
// order, the word can't be told from it.
test.each([
  ['port', 'The port is empty.'],
  ['Port.', 'The port is empty.'],
  ['“port”', 'The port is empty.'],
  ['The port is empty.', 'The port is empty.'],
  ['Empty is what the port is.', undefined],
  ['I’m sorry, but I can’t assist with that request.', undefined],
  ['__OK__', undefined],
])('of a line only the selected words become others: %s', async (said, result) => {
  const text = 'The harbour is empty.'
  const line = newParagraph('action', {
    content: { text, ranges: [{ start: 12, end: 14, attrs: { b: true } }] },
  })
  const selection = { field: 'content', before: 'The', after: 'is empty.' }
  const wording = await editSpeeches(async () => said, line, { edit: 'synonym' }, undefined, selection).catch(
    () => undefined,
  )
  // The bold `is` moves from 12–14 to 9–11, because `port` is three letters shorter than
  // `harbour`: formatting outside the selection has to follow its words.
  expect(wording?.content).toEqual(result && { text: result, ranges: [{ start: 9, end: 11, attrs: { b: true } }] })
})
