import { type Document, type DocumentState, languageOf, type Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import { type ParagraphOp, withoutUndo } from '#domain/operations'
import { addElementOps, findElement, idOfNewElement, namesOfElement } from '#domain/outline'
import { keyText } from '#domain/paths'
import { voicesFor } from './language'
import type { SpokenLine } from './lines'
import { ageIn, isPartOfName, type Person, personCalled, personIn, personToldOf, usualGender } from './persons'

declare module '#domain/document/types' {
  interface Paragraph {
    /** Of characters: the voices that they were given, one for each provider. */
    tableRead?: { voiceId?: string; murfVoiceId?: string }
  }
}

export type VoiceProvider = 'murf' | 'eleven-labs'

/** Each provider has voices of its own: where a character keeps the one it was given, and where a script its narrator's. */
export const voiceFields = {
  'eleven-labs': { character: 'voiceId', narrator: 'narratorVoiceElevenLabs' },
  murf: { character: 'murfVoiceId', narrator: 'narratorVoiceMurf' },
} as const

/** One of those that need no provider. */
export const isBuiltInVoice = (voiceId: string): boolean => voiceId.startsWith('local-')

/** What has to be known of a voice to choose it for somebody. */
export interface CastableVoice {
  voiceId: string
  /** "gender", "age" and "language", in lower case. Without a language it speaks all of them. */
  labels: Readonly<Record<string, string>>
}

/** Out of which voices a cast is chosen. */
export interface Casting {
  provider: VoiceProvider
  /** The first one is the narrator's, where nobody has chosen another. */
  voices: readonly CastableVoice[]
  /** Whom somebody chose for the narrator. */
  narrator?: string
}

/** Who is heard with which voice. */
export interface Cast {
  narrator: string
  /** By the name in the cues, in lower case; whoever says most stands first. */
  characters: ReadonlyMap<string, string>
}

/** Somebody who speaks: all names of one character together, in lower case. */
export interface Role {
  names: ReadonlySet<string>
  element?: Paragraph
  scenes: ReadonlySet<Id | undefined>
  lines: number
}

/** Everybody who speaks, whoever says most first. */
function rolesOf(document: Document, lines: readonly SpokenLine[]): Role[] {
  const elements = (document.outline?.characters ?? []).flatMap((id) => document.paragraphs[id] ?? [])
  const elementOf = new Map(
    elements.toReversed().flatMap((element) => [...namesOfElement(element)].map((name) => [name, element] as const)),
  )
  const roles = new Map<string, { names: Set<string>; scenes: Set<Id | undefined> } & Role>()
  for (const { sceneId, speeches } of lines)
    for (const { speaker } of speeches) {
      if (!speaker) continue
      const element = elementOf.get(speaker)
      const key = element?.id ?? speaker
      const role = roles.get(key) ?? { names: new Set(), element, scenes: new Set(), lines: 0 }
      roles.set(key, role)
      role.names.add(speaker)
      role.scenes.add(sceneId)
      role.lines += 1
    }
  return [...roles.values()].sort((a, b) => b.lines - a.lines)
}

/** The voice that somebody was given, as long as the provider has it. */
function givenVoice({ element }: Role, { provider, voices }: Casting): string | undefined {
  const given = element?.tableRead?.[voiceFields[provider].character]
  return voices.some(({ voiceId }) => voiceId === given) ? given : undefined
}

const ageInScript = /([\p{Lu}][\p{Lu}\d .'’-]{0,100}?)\s?\((?:\w+ )?(\d{1,3})(?:s|['’]s)?\b[^()]*\)/gu

/** "INES (67)": how old people are, by their names in lower case. */
function agesIn(lines: readonly SpokenLine[]): ReadonlyMap<string, number> {
  const ages = new Map<string, number>()
  for (const { kind, speeches } of lines) {
    if (kind !== 'action') continue
    for (const [, name = '', age] of speeches[0]!.text.matchAll(ageInScript))
      ages.set(name.trim().toLowerCase(), Number(age))
  }
  return ages
}

/**
 * Who somebody is: first by what is told of them, then by what they are called ("GRANDFATHER"), then by how the script
 * speaks of them, and at last by what their name usually is.
 */
function personsIn(lines: readonly SpokenLine[], roles: readonly Role[]): (role: Role) => Person {
  const ages = agesIn(lines)
  const told = lines
    .filter(({ kind }) => kind === 'action')
    .map(({ speeches }) => ({ text: speeches[0]!.text, lower: speeches[0]!.text.toLowerCase() }))
  const ageOf = (name: string) => ages.get(name) ?? [...ages].find(([whole]) => isPartOfName(name, whole))?.[1]
  const everybody = roles.flatMap(({ names }) => [...names])
  return ({ names, element }) => {
    const called = [...names]
    const others = everybody.filter((name) => !names.has(name))
    const age = called.map(ageOf).find((each) => each !== undefined)
    const found = [
      { gender: element?.gender as Person['gender'], age: age === undefined ? undefined : ageIn(age) },
      personIn(element?.content?.text ?? ''),
      ...called.map(personCalled),
      ...called.map((name) => personToldOf(name, others, told)),
      ...called.map((name) => ({ gender: usualGender(name), age: undefined })),
    ]
    return {
      gender: found.find(({ gender }) => gender)?.gender,
      age: found.find(({ age }) => age)?.age,
    }
  }
}

const common = (a: ReadonlySet<unknown>, b: ReadonlySet<unknown>): number => [...a].filter((each) => b.has(each)).length

/**
 * A voice for everybody in the script. Who was given one keeps it; the others get one of their gender, as far as that is
 * known, that nobody has in the same scenes. The same script leads to the same cast on every machine.
 */
export function castOf(document: Document, lines: readonly SpokenLine[], casting: Casting): Cast {
  const { voices } = casting
  const speaking = voicesFor(languageOf(document), voices)
  const narrator = voices.find(({ voiceId }) => voiceId === casting.narrator)?.voiceId ?? speaking[0]!.voiceId
  const heardIn = new Map(voices.map(({ voiceId }) => [voiceId, new Set<Id | undefined>()]))
  const roles = rolesOf(document, lines)
  const characters = new Map(roles.flatMap(({ names }) => [...names].map((name) => [name, narrator])))
  const give = ({ names, scenes }: Role, voiceId: string) => {
    for (const name of names) characters.set(name, voiceId)
    for (const scene of scenes) heardIn.get(voiceId)!.add(scene)
  }
  const given = new Map(roles.map((role) => [role, givenVoice(role, casting)]))
  for (const [role, voiceId] of given) if (voiceId) give(role, voiceId)

  const free = speaking.filter(({ voiceId }) => voiceId !== narrator)
  const personOf = personsIn(lines, roles)
  const left = roles.filter((role) => !given.get(role)).map((role) => ({ role, ...personOf(role) }))
  // Whoever could have any voice takes none from those who couldn't.
  for (const { role, gender, age } of left.toSorted((a, b) => Number(!a.gender) - Number(!b.gender))) {
    const misfit = ({ voiceId, labels }: CastableVoice): number[] => [
      Number((labels['age'] === 'child') !== (age === 'child')),
      Number(gender !== undefined && labels['gender'] !== gender),
      common(role.scenes, heardIn.get(voiceId)!),
      // Old voices are for those who are known to be old.
      Number(age === undefined ? labels['age'] === 'old' : labels['age'] !== age),
      heardIn.get(voiceId)!.size,
    ]
    const ranked = (free.length ? free : speaking).map((voice) => ({ voice, misfit: misfit(voice) }))
    const least = ranked.reduce((best, each) => {
      const place = each.misfit.findIndex((value, index) => value !== best.misfit[index])
      return place >= 0 && each.misfit[place]! < best.misfit[place]! ? each : best
    })
    give(role, least.voice.voiceId)
  }
  return { narrator, characters }
}

/**
 * Gives somebody a voice, for everybody who listens, or takes it away. Whom only the script names becomes an element by
 * that; the writer has nothing of it to take back.
 */
export function giveVoiceOps(
  state: DocumentState,
  provider: VoiceProvider,
  name: string,
  voiceId: string | undefined,
): ParagraphOp[] {
  const known = findElement(state, 'characters', name)
  const id = known?.id ?? idOfNewElement(state, 'characters', name)
  const field = voiceFields[provider].character
  const key = keyText(['tableRead', field])
  const voice = { id, old: { [key]: known?.tableRead?.[field] }, new: { [key]: voiceId } }
  return withoutUndo([
    ...(known ? [] : addElementOps(state, 'characters', { title: name, withId: id })),
    ['set-fields', voice],
  ])
}
