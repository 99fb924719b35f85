/*
 * Checks which file names can be imported, what title a name gives, and how a first page is read.
 */
import { expect, test } from 'vitest'
import { titleFromFileName } from '#domain/exchange'
import { aboutFile } from './about-file'
import { canImport } from './import-file'

test('the last ending of a file counts, however it is written', () => {
  // The bare 'txt' fails because the ending must include its dot.
  expect(['Draft.TXT', 'my_script.draft.fountain', 'notes.rtf', 'txt'].map(canImport)).toEqual([
    true,
    true,
    false,
    false,
  ])
  expect(titleFromFileName('my_first script.draft.txt')).toBe('My First Script.draft')
  expect(titleFromFileName('Les marées.md')).toBe('Les marées')
})

test('the writer on a first page is read in the letters of an older program', async () => {
  const paragraph = (text: string) => `<Paragraph Alignment="Center"><Text>${text}</Text></Paragraph>`
  const page = ['TIDE', '', 'Written by', 'Bjørg'].map(paragraph).join('')
  const file = `<FinalDraft><TitlePage><Content>${page}</Content></TitlePage></FinalDraft>`
  // In Latin-1 the "ø" is the single byte 0xF8, which is not valid UTF-8, so the name comes out
  // right only if the reader falls back to another encoding.
  expect(await aboutFile(new File([Buffer.from(file, 'latin1')], 'tide.fdx'))).toEqual({
    title: 'TIDE',
    writtenBy: 'Bjørg',
  })
})
