import american from 'dictionary-en'
import british from 'dictionary-en-gb'
import french from 'dictionary-fr'
import { expect, test } from 'vitest'
import type { SpelledText, SpellerAnswer } from '#protocol/speller'
import { openDictionary } from './dictionary'
import { speller } from './speller'

const files = { 'en-US': american, 'en-GB': british, fr: french }
const text = (bytes: Uint8Array) => new TextDecoder().decode(bytes)

/** The speller with its real dictionaries; `wrong` checks texts and lists what was told of them, by word. */
function writer() {
  const answers: SpellerAnswer[] = []
  const texts = new Map<string, string>()
  const jobs = speller(
    (language) => openDictionary(language, { affixes: text(files[language].aff), words: text(files[language].dic) }),
    (answer) => answers.push(answer),
  )
  const told = () => {
    const answer = answers.pop()
    if (answer?.[0] !== 'spelling-results') return undefined
    const entries = Object.entries(answer[1].ranges)
    return Object.fromEntries(entries.map(([id, all]) => [id, all.map(([from, to]) => texts.get(id)!.slice(from, to))]))
  }
  const check = async (...checked: SpelledText[]) => {
    for (const each of checked) texts.set(each.id, each.text)
    await jobs.check({ texts: checked, fresh: false })
    return told()
  }
  return { jobs, answers, told, check }
}

test.each([
  ['It’s teh end of the world. Don’t recieve it.', ['teh', 'recieve']],
  ["He's goin' home, cause he's nothin' but tired. Get 'em!", []],
  ['A naïve café on 42nd. Nooo! BZZT. Shhh…', []],
  ['See https://exmaple.org/teh or mail ida@exmaple.org.', []],
  ['The walkie-talkie is a well-knwon thing.', ['knwon']],
  ['それは猫です。 Это кот.', []],
])('%s', async (line, wrong) => {
  expect(await writer().check({ id: 'a', text: line })).toEqual({ a: wrong })
})

test('names of characters and places are right wherever they stand, also where they stood before', async () => {
  const { check } = writer()
  expect(await check({ id: 'a', text: 'Zorvath’s men reach Elmsdorf.' })).toEqual({ a: ['Zorvath’s', 'Elmsdorf'] })
  expect(await check({ id: 'b', text: 'ZORVATH (V.O.)', isName: true })).toEqual({ a: ['Elmsdorf'], b: [] })
  expect(await check({ id: 'c', text: 'Ext. Elmsdorf - day', isName: true })).toEqual({ a: [], c: [] })
  expect(await check({ id: 'c', text: 'Ext. Elm - day', isName: true })).toEqual({ a: ['Elmsdorf'], c: [] })
})

test('a learnt word is right at once, another language looks at everything again', async () => {
  const { jobs, check, told } = writer()
  await check({ id: 'a', text: 'The colour of a grimpel.' })
  await jobs.know({ words: ['Grimpel'], language: 'en-US' })
  expect(told()).toEqual({ a: ['colour'] })
  await jobs.know({ words: [], language: 'en-GB' })
  expect(told()).toEqual({ a: ['grimpel'] })
})

test('what is meant by a wrong word is found first: letters that changed places, then what the script says', async () => {
  const { jobs, answers, check } = writer()
  await check({ id: 'a', text: 'The tide. No tide like this tide.' })
  const firstFor = async (word: string) => {
    await jobs.suggest({ word })
    const answer = answers.pop()
    return answer?.[0] === 'spelling-suggestions' ? answer[1].suggestions[0] : undefined
  }
  expect(await firstFor('Teh')).toBe('The')
  expect(await firstFor('recieve')).toBe('receive')
  expect(await firstFor('tyde')).toBe('tide')
})
