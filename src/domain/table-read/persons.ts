import { type Gender, genderOfName } from './usual-names'

/** What a voice has to fit, as far as it is known. */
export interface Person {
  gender?: Gender
  age?: Age
}

type Age = 'child' | 'young' | 'middle-aged' | 'old'

/** What somebody is called who is nothing else: each word says a gender, an age or both. */
const kinds: readonly [words: string, person: Person][] = [
  ['girl schoolgirl lass fille fillette', { gender: 'female', age: 'child' }],
  ['boy schoolboy lad garçon', { gender: 'male', age: 'child' }],
  ['child kid toddler baby infant enfant', { age: 'child' }],
  ['teenager teen adolescent adolescente student', { age: 'young' }],
  ['grandmother grandma granny gran nana grand-mère mamie crone', { gender: 'female', age: 'old' }],
  ['grandfather grandpa grandad granddad grand-père papi', { gender: 'male', age: 'old' }],
  [
    `female woman women lady ladies gal mother stepmother godmother mom mum mommy mummy daughter granddaughter
    stepdaughter sister stepsister aunt auntie niece wife housewife widow bride fiancée girlfriend queen empress princess
    duchess countess baroness actress waitress hostess heroine stewardess landlady maid barmaid cowgirl nun witch mrs ms
    miss madam madame femme dame mère sœur soeur tante veuve reine princesse actrice serveuse mademoiselle`,
    { gender: 'female' },
  ],
  [
    `male man men guy guys bloke chap dude gentleman gentlemen father stepfather godfather dad daddy son grandson stepson
    brother stepbrother uncle nephew husband widower groom fiancé boyfriend king emperor prince duke baron waiter hero
    steward landlord monk butler cowboy mr mister sir lord homme père frère oncle veuf roi acteur serveur monsieur`,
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

/** In French it is "his" and "her", and stands before what is theirs. */
const isPossessive = (word: string, behind: string) => word === 'son' && /^\s+(?!of\b)\p{L}/u.test(behind)

/** Of a woman's hat nobody learns who she is; her voice is herself. */
const isOwner = (behind: string) => /^['’]s\b(?! voice)/.test(behind)

/** Whoever is told of is who is named first, and nobody's mother or son that is named beside them. */
function kindIn(text: string): Person {
  let [gender, age]: [Person['gender'], Person['age']] = [undefined, undefined]
  for (const { 0: word, index } of text.matchAll(/\p{L}+(?:-\p{L}+)*/gu)) {
    const found = whatIs(word)
    const behind = text.slice(index + word.length)
    if (!found || beside.test(text.slice(0, index)) || isOwner(behind) || isPossessive(word, behind)) continue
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

/** By most pronouns; of as many of both the first one is theirs. */
function spokenOfAs(text: string): Gender | undefined {
  const [she, he] = [[...text.matchAll(pronouns.female)], [...text.matchAll(pronouns.male)]]
  if (she.length === 0 && he.length === 0) return undefined
  const isShe = she.length === he.length ? she[0]!.index < he[0]!.index : she.length > he.length
  return isShe ? 'female' : 'male'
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

const wordsOf = (name: string): string[] => name.toLowerCase().match(/[\p{L}\d]+/gu) ?? []

/** What somebody is who is only called that: "HANK'S SON", "WOMAN #2". */
export function personCalled(name: string): Person {
  const last = wordsOf(name).findLast((word) => /\p{L}/u.test(word)) ?? ''
  return { ...personIn(name), ...whatIs(last) }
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

/** "DR. BENNETT" is who is introduced as "DR. JULIUS BENNETT". */
export function isPartOfName(name: string, whole: string): boolean {
  const words = wordsOf(whole)
  let from = 0
  for (const word of wordsOf(name)) {
    const at = words.indexOf(word, from)
    if (at < 0) return false
    from = at + 1
  }
  return from > 0
}

/** As scripts write who comes in: "DR. JULIUS BENNETT". A point ends a sentence where no short title stands before it. */
const nameInCapitals =
  /(?<![\p{L}\d])\p{Lu}[\p{Lu}\d]*(?:(?:(?<=(?<!\p{L})\p{L}{1,3})\. ?|[ '’-])[\p{Lu}\d]+)*(?![\p{L}\d])/gu

/** What a script tells, also in lower case: each of its lines is searched for everybody. */
export interface Told {
  text: string
  lower: string
}

/** Where a text speaks of somebody first, by their whole name or by this one. */
function placeOfName(name: string, { text, lower }: Told): { start: number; end: number } | undefined {
  if (!wordsOf(name).every((word) => lower.includes(word))) return undefined
  for (const { 0: whole, index: start } of text.matchAll(nameInCapitals))
    if (isPartOfName(name, whole)) return { start, end: start + whole.length }
  const start = lower.indexOf(name)
  const end = start + name.length
  return start < 0 || /[\p{L}\d]/u.test(`${text[start - 1] ?? ''}${text[end] ?? ''}`) ? undefined : { start, end }
}

/** Behind a name: "is 12." and ", 12," */
const ageBehind = new RegExp(`^(?:,| is) ${number}(?=[,.;)]|$| years? (?:old|of age)\\b| and\\b)`)

/** Just before it: "his brother DON". */
const kindBefore = (text: string): Person =>
  whatIs(/(?:(?<!\p{L})(?:his|her|their|my|our|your|sa)|['’]s) (?:\p{L}+ )?(\p{L}+) $/u.exec(text)?.[1] ?? '') ?? {}

/** "IVAN, an old sailor, ties up his boat": how a text speaks of somebody, until it comes to somebody else. */
export function personToldOf(name: string, others: readonly string[], texts: readonly Told[]): Person {
  let pronouns = ''
  let person: Person = {}
  for (const told of texts) {
    const found = placeOfName(name, told)
    if (!found) continue
    const { lower: text } = told
    const rest = text.slice(found.end)
    const ends = others.map((other) => rest.indexOf(other)).filter((index) => index >= 0)
    const own = rest.slice(0, Math.min(...ends, rest.length))
    const [, inParentheses = '', behind = ''] = /^\s*(?:\(([^)]*)\))?(?:,? ((?:an?|the|une?) [^.;]*))?/.exec(own) ?? []
    const kind = kindIn(`${inParentheses} ${own.startsWith(',') || inParentheses ? behind : ''}`)
    const before = kindBefore(text.slice(0, found.start))
    const years = numberIn(ageBehind.exec(own)?.[1] ?? '')
    person = {
      gender: person.gender ?? kind.gender ?? before.gender,
      age: person.age ?? kind.age ?? (years === undefined ? before.age : ageIn(years)),
    }
    pronouns += `${own} `
  }
  return { gender: person.gender ?? spokenOfAs(pronouns), age: person.age }
}
