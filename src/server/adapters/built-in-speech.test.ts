import { expect, test } from 'vitest'
import { inPlainLetters, spokenHere } from './built-in-speech'
import { builtInVoices as voices } from './built-in-voices'

const [narrator, other] = voices.map(({ voiceId }) => voiceId) as [string, string]
/** 64 kilobits are 8,000 bytes in a second. */
const seconds = async (...parts: [text: string, voiceId: string][]) =>
  ((await spokenHere(parts.map(([text, voiceId]) => ({ text, voiceId }))))?.length ?? 0) / 8000

test('every voice says a line, in the time that a person needs', async () => {
  const line = 'In forty years I have been wrong by eleven minutes.'
  for (const { voiceId, name } of voices) {
    const length = await seconds([line, voiceId])
    expect(length, name).toBeGreaterThan(2)
    expect(length, name).toBeLessThan(5)
  }
})

test('two who speak at once are heard one after the other', async () => {
  const [one, both] = [
    await seconds(['It always has.', narrator]),
    await seconds(['It always has.', narrator], ['No.', other]),
  ]
  expect(both).toBeGreaterThan(one + 0.4)
})

test('letters that English lacks are said as well as it goes; where nothing is left, nothing is made', async () => {
  expect(inPlainLetters('“Élise’s café” — über…')).toBe('"Elise\'s cafe", uber...')
  expect(await spokenHere([{ text: '海が来る。', voiceId: narrator }])).toBeUndefined()
})
