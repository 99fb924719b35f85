import { type Gender, genderOfName } from './usual-names'

/** What a voice has to fit, as far as it is known. */
export interface Person {
  gender?: Gender
  age?: Age
}

type Age = 'child' | 'young' | 'middle-aged' | 'old'

/** What somebody is called who is nothing else: each word says a gender, an age or both. */
const kinds: readonly [words: string, person: Person][] = [
  ['girl schoolgirl fille fillette', { gender: 'female', age: 'child' }],
  ['boy schoolboy lad garçon', { gender: 'male', age: 'child' }],
  ['child kid toddler baby infant enfant', { age: 'child' }],
  ['teenager teen adolescent adolescente student', { age: 'young' }],
  ['grandmother grandma granny gran nana grand-mère mamie crone', { gender: 'female', age: 'old' }],
  ['grandfather grandpa grandad granddad grand-père papi', { gender: 'male', age: 'old' }],
  [
    `woman lady mother mom mum mommy mummy daughter sister aunt auntie niece wife widow bride girlfriend queen princess
    duchess countess actress waitress hostess heroine stewardess nun witch mrs ms miss madam madame femme dame mère
    sœur soeur tante veuve reine princesse actrice serveuse mademoiselle`,
    { gender: 'female' },
  ],
  [
    `man guy bloke gentleman father dad daddy brother uncle nephew husband widower groom boyfriend king prince duke
    waiter hero steward monk butler mr mister sir lord homme père frère oncle veuf roi acteur serveur monsieur`,
    { gender: 'male' },
  ],
]

const personOf = new Map(
  kinds.flatMap(([words, person]) => words.split(/\s+/).map((word): [string, Person] => [word, person])),
)

/** "Fisherman", "policewoman": words that end in what somebody is. */
const trade = /^\p{L}{3,}(?<!hu|wo|ger)(woman|man)$/u

const whatIs = (word: string): Person | undefined => personOf.get(word) ?? personOf.get(trade.exec(word)?.[1] ?? '')

const tens = 'twenty thirty forty fifty sixty seventy eighty ninety'.split(' ')
const units =
  'one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen'.split(
    ' ',
  )

function numberIn(text: string): number | undefined {
  if (/^\d/.test(text)) return Number.parseInt(text, 10)
  const [first = '', second = ''] = text.replace(/ties$/, 'ty').split(/[-\s]/)
  const ten = tens.indexOf(first)
  if (ten < 0) return units.includes(first) ? units.indexOf(first) + 1 : undefined
  return 20 + 10 * ten + units.indexOf(second) + 1
}

const number = String.raw`(\d{1,3}|(?:${[...tens, ...units].join('|')})(?:[-\s](?:${units.slice(0, 9).join('|')}))?)`
const decade = String.raw`(\d0s|\d0['’]s|${tens.map((ten) => ten.replace(/y$/, 'ies')).join('|')})`
const years = [
  new RegExp(String.raw`\b${number}[-\s]?years?[-\s]old\b`),
  new RegExp(String.raw`\b${number} ans\b`),
  new RegExp(String.raw`\baged? ${number}\b`),
  new RegExp(String.raw`\b(?:early|mid|late|in (?:his|her|their))[-\s](?:early |mid |late |mid-)?${decade}`),
  new RegExp(String.raw`\b(?:man|woman|boy|girl|lady|gentleman|child|widow|widower) of ${number}\b`),
  new RegExp(String.raw`^\W*${number}(?=[\s,.;)]*$|[,.;)])`),
  new RegExp(`, ${number}(?=[,.;)])`),
]

export const ageIn = (years: number): Age =>
  years < 13 ? 'child' : years < 35 ? 'young' : years < 60 ? 'middle-aged' : 'old'

const looks: readonly [RegExp, Age][] = [
  [/\bmiddle-aged\b/, 'middle-aged'],
  [/\b(?:elderly|aged|ancient|white-haired|retired|vieux|vieille|vieil|âgée?)\b/, 'old'],
  // An old friend may be young.
  [/\bold(?:er)? (?!friend|flame|colleague|school|boss|rival|enemy|mate|habit)/, 'old'],
  [/\b(?:young|youthful|jeune)\b/, 'young'],
]

/** What stands before somebody else: "her mother", "a friend of the woman". */
const beside =
  /(?:^|[^\p{L}])(?:his|her|their|my|our|your|whose|sa|\p{L}+['’]s|(?:of|with|for|from|to|by|de|avec) (?:an?|the|une?|la|le))\s+(?:\p{L}+\s+)?$/u

/** Whoever is told of is who is named first, and nobody's mother or son that is named beside them. */
function kindIn(text: string): Person {
  let [gender, age]: [Person['gender'], Person['age']] = [undefined, undefined]
  for (const { 0: word, index } of text.matchAll(/\p{L}+(?:-\p{L}+)*/gu)) {
    const found = whatIs(word)
    if (!found || beside.test(text.slice(0, index)) || /^['’]s\b/.test(text.slice(index + word.length))) continue
    gender ??= found.gender
    age ??= found.age
    if (gender) break
  }
  return { gender, age }
}

const pronouns: Readonly<Record<Gender, RegExp>> = {
  female: /\b(?:she|her|hers|herself|elle)\b/g,
  male: /\b(?:he|him|his|himself|il)\b/g,
}

function spokenOfAs(text: string): Gender | undefined {
  const [she, he] = [text.match(pronouns.female)?.length ?? 0, text.match(pronouns.male)?.length ?? 0]
  return she === he ? undefined : she > he ? 'female' : 'male'
}

/** What a description or a title says of somebody: "A tired old fisherman, a man of seventy with a deep voice". */
export function personIn(description: string): Person {
  const text = description.toLowerCase()
  const kind = kindIn(text)
  const said = years.map((pattern) => numberIn(pattern.exec(text)?.[1] ?? '')).find((each) => each !== undefined)
  const look = looks.find(([pattern]) => pattern.test(text))?.[1]
  return {
    gender: kind.gender ?? spokenOfAs(text),
    age: said !== undefined ? ageIn(said) : (kind.age ?? look),
  }
}

/** What a first name usually says, whatever stands around it: "DR. ALICE HALE". */
export const usualGender = (name: string): Gender | undefined =>
  name
    .toLowerCase()
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .match(/\p{L}+/gu)
    ?.map((word) => genderOfName.get(word))
    .find((each) => each !== undefined)

/** "IVAN, an old sailor, ties up his boat": how a text speaks of somebody, until it comes to somebody else. */
export function personToldOf(name: string, others: readonly string[], texts: readonly string[]): Person {
  let pronouns = ''
  let person: Person = {}
  for (const text of texts) {
    const start = text.indexOf(name)
    if (start < 0 || /[\p{L}\d]/u.test(`${text[start - 1] ?? ''}${text[start + name.length] ?? ''}`)) continue
    const rest = text.slice(start + name.length)
    const ends = others.map((other) => rest.indexOf(other)).filter((index) => index >= 0)
    const own = rest.slice(0, Math.min(...ends, rest.length))
    const [, inParentheses = '', behind = ''] = /^\s*(?:\(([^)]*)\))?(?:,? ((?:an?|the|une?) [^.;]*))?/.exec(own) ?? []
    const told = kindIn(`${inParentheses} ${own.startsWith(',') || inParentheses ? behind : ''}`)
    person = { gender: person.gender ?? told.gender, age: person.age ?? told.age }
    pronouns += `${own} `
  }
  return { gender: person.gender ?? spokenOfAs(pronouns), age: person.age }
}
