import { expect, test } from 'vitest'
import { titleFromFileName } from '#domain/exchange'
import { canImport } from './import-file'

test('the last ending of a file counts, however it is written', () => {
  expect(['Draft.TXT', 'my_script.draft.fountain', 'notes.rtf', 'txt'].map(canImport)).toEqual([
    true,
    true,
    false,
    false,
  ])
  expect(titleFromFileName('my_first script.draft.txt')).toBe('My First Script.draft')
})
