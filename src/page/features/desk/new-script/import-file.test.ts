import { expect, test } from 'vitest'
import { canImport, titleFromFileName } from './import-file'

test('the last ending of a file counts, however it is written', () => {
  expect(['Draft.FDX', 'my_script.draft.fdx', 'notes.rtf', 'fdx'].map(canImport)).toEqual([true, true, false, false])
  expect(titleFromFileName('my_first script.draft.fdx')).toBe('My First Script.draft')
})
