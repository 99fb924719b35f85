import { expect, test } from 'vitest'
import { translateWith } from '#page/core'
import { inWordsOfPage } from './answers'
import { fr } from './fr'

test('what the server refuses is told in the language of the page, with what somebody had written', () => {
  const french = { translate: translateWith([fr]) }
  expect(inWordsOfPage(french, { code: 'invalid', message: 'This status was deleted.' }).message).toBe(
    'Ce statut a été supprimé.',
  )
  const phrase = ['There is a folder named "%1" already.', "L'île"] as const
  expect(inWordsOfPage(french, { code: 'name-taken', message: '…', phrase }).message).toBe(
    "Il y a déjà un dossier nommé «\u202fL'île\u202f».",
  )
  expect(inWordsOfPage(french, { code: 'forbidden' })).toEqual({ code: 'forbidden' })
})
