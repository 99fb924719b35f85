import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { writeFinalDraft } from '#domain/exchange/final-draft'
import { readImport } from './imports'

test('a text file whose lines end at a column has whole paragraphs again', async () => {
  const lines = [
    'It was late when we came home that night.',
    'Nobody had lit the lamps, and the dog was',
    'asleep by the stove.',
  ]
  const file = new File([`${lines.join('\r\n')}\r\n\r\nI went up.\r\n`], 'night.txt')
  const { paragraphs } = await readImport(file, 'quorvel')
  expect(paragraphs.map(({ content }) => content?.text)).toEqual([lines.join(' '), 'I went up.'])
})

test.each(['tide.fdx', 'tide.fountain'])(
  'a Final Draft script brings its title page, its formats and its beats: %s',
  async (name) => {
    const titlePage = { title: { text: 'Slack Water' }, credit: { text: 'Written by' }, author: { text: 'Ines' } }
    const beat = newParagraph('outline/beat', { title: { text: 'Rain' }, content: { text: 'It rains.' }, inbox: true })
    const made = newDocument('velmorapro', [newParagraph('scene', { content: { text: 'INT. HALL' } })])
    const document = { ...made, paragraphs: { ...made.paragraphs, [beat.id]: beat }, outline: { beats: [beat.id] } }
    const file = new File([writeFinalDraft({ document, titlePage })], name)
    const imported = await readImport(file, 'velmorapro')
    expect(imported).toMatchObject({ title: 'Slack Water', writtenBy: 'Ines', importedFrom: 'final-draft' })
    expect(imported.document?.outline?.beats).toHaveLength(1)
  },
)

test('a page of a website that was saved as a script is refused', async () => {
  const file = new File(['<html><body>404 Not Found</body></html>'], 'tide.fdx')
  await expect(readImport(file, 'velmorapro')).rejects.toThrow('no Final Draft script')
})

test('in prose two speeches side by side stand one below the other', async () => {
  const line = (type: string, text: string) => `<Paragraph Type="${type}"><Text>${text}</Text></Paragraph>`
  const speeches = ['Ines', 'High water.', 'Sam', 'Low water.']
  const dual = speeches.map((text, index) => line(index % 2 ? 'Dialogue' : 'Character', text)).join('')
  const script = `<FinalDraft><Content><Paragraph><DualDialogue>${dual}</DualDialogue></Paragraph></Content></FinalDraft>`
  const { paragraphs } = await readImport(new File([script], 'tide.fdx'), 'quorvel')
  expect(paragraphs.map(({ content }) => content?.text)).toEqual(speeches)
})
