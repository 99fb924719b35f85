import {
  breakdownOf,
  covers,
  entityNameKey,
  marksAndNames,
  type NamedCategories,
  type Respelling,
  type Suggestion,
  taggingById,
  taggingsByName,
  taggingsOf,
} from '#domain/breakdown'
import {
  type Document,
  type Paragraph,
  paragraphPlainText,
  paragraphsOfOrder,
  sceneHeadingParts,
} from '#domain/document'
import { type Id, idMadeOf } from '#domain/ids'

/** All but one letter are the same. A number, or a letter that stands alone, tells one room from the next. */
export function isSameWord(before: string, now: string): boolean {
  const [a, b] = [before, now].map((name) => [...name.toLowerCase()]) as [string[], string[]]
  const shorter = Math.min(a.length, b.length)
  let start = 0
  while (start < shorter && a[start] === b[start]) start += 1
  let end = 0
  while (end < shorter - start && a.at(-1 - end) === b.at(-1 - end)) end += 1
  const isPartOfWord = (name: string[]) =>
    name.slice(start, name.length - end).every((letter) => /\p{L}/u.test(letter)) &&
    [name[start - 1], name[name.length - end]].some((next) => next !== undefined && /\p{L}/u.test(next))
  return Math.max(a.length, b.length) - start - end <= 1 && isPartOfWord(a) && isPartOfWord(b)
}

const wordsIn = (name: string): readonly string[] => name.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? []

/** One of them says all that the other does, in more words: "Ferry Deck", "Ferry, Upper Deck". */
function saysMore(before: string, now: string): boolean {
  const [shorter = [], longer = []] = [wordsIn(before), wordsIn(now)].toSorted((a, b) => a.length - b.length)
  const others = longer.filter((word) => !shorter.includes(word))
  return (
    shorter.length > 1 &&
    shorter.every((word) => longer.includes(word)) &&
    others.every((word) => /^\p{L}{2,}$/u.test(word))
  )
}

/** A name in a cue or a heading, with the tagging that stands for it, or its own key. */
interface Named extends Suggestion {
  who: Id
  /** Somebody has said so. */
  isMarked: boolean
  field: string
}

/** What a cue or a heading said, and what it says now. */
interface Renaming {
  was: Named
  now?: Named
  sceneId: Id
  isOnSameSide: boolean
}

interface Move {
  now: Named
  count: number
  sceneIds: readonly Id[]
}

const sideOf = (paragraph: Paragraph) => sceneHeadingParts(paragraphPlainText(paragraph)).intExt

/**
 * Elements that most of their cues call otherwise than in an earlier version. A name that somebody else had is free when
 * they have another one, too: so everybody goes on saying their lines. Where one became several, only who has most of
 * the cues is the same person.
 *
 * A heading with another name is another place, unless it is only spelled in another way, or what played in one place
 * now plays, alone, in one that nobody knew.
 */
export function respellings(before: Document, document: Document, categories: NamedCategories): Respelling[] {
  const [thingsBefore, things] = [taggingsByName(before), taggingsByName(document)]
  const idNow = (id: Id) => taggingById(document, id)?.id ?? id
  const whoIs = (key: Id) => things.get(key)?.id ?? key
  const whoWas = (key: Id) => (thingsBefore.has(key) ? idNow(thingsBefore.get(key)!.id) : whoIs(key))
  const namesIn = (paragraph: Paragraph, who: (key: Id) => Id): Named[] => {
    const category = paragraph.kind === 'scene' ? categories.set : categories.cast
    const { names, marks } = marksAndNames(paragraph)
    return names.flatMap(({ asListed: name, occurrence }) => {
      if (category === undefined) return []
      const key = entityNameKey(category, name)
      const mark = marks.find((each) => covers(each.occurrence, occurrence))
      const marked = mark && idNow(mark.taggingId)
      return { key, name, category, who: marked ?? who(key), isMarked: !!mark, field: occurrence.field }
    })
  }

  const renamings = new Map<Id, Renaming[]>()
  const named = new Set<Id>()
  /** Name → how many of its cues aren't new. */
  const older = new Map<Id, number>()
  let sceneId = ''
  for (const paragraph of paragraphsOfOrder({ document })) {
    if (paragraph.kind === 'scene') sceneId = paragraph.id
    const names = namesIn(paragraph, whoIs)
    for (const { who, isMarked } of names) if (!isMarked) named.add(who)
    const earlier = before.paragraphs[paragraph.id]
    if (earlier?.kind !== paragraph.kind) continue
    const isOnSameSide = sideOf(earlier) === sideOf(paragraph)
    for (const was of namesIn(earlier, whoWas)) {
      const now = names.find(({ field }) => field === was.field)
      // Marked as somebody, it is nobody else, whatever it says.
      if (now?.isMarked && now.who === was.who) continue
      if (now) older.set(now.key, (older.get(now.key) ?? 0) + 1)
      if (!renamings.has(was.who)) renamings.set(was.who, [])
      renamings.get(was.who)!.push({ was, now, sceneId, isOnSameSide })
    }
  }

  const untagged = [...breakdownOf(before, categories).scenes.values()].flatMap(({ suggestions }) => suggestions)
  const known = new Set([...taggingsOf(before).map(({ id }) => idNow(id)), ...untagged.map(({ key }) => whoIs(key))])
  const moves = new Map<Id, Move>()
  for (const [who, all] of renamings) {
    const called = (key: Id | undefined) => all.filter(({ now }) => now && now.key === key)
    const now = all.find((each) => called(each.now?.key).length * 2 > all.length)?.now
    if (!now || all.some((each) => each.now?.who === who)) continue
    const own = called(now.key)
    const isRenamedPlace = () =>
      own.length === all.length &&
      own.length === older.get(now.key) &&
      own.every(({ was, isOnSameSide }) => isOnSameSide && (own.length > 1 || saysMore(was.name, now.name)))
    if (now.category === categories.set) {
      if (known.has(now.who)) continue
      if (!own.some(({ was }) => isSameWord(was.name, now.name)) && !isRenamedPlace()) continue
    }
    const [rival, { count = 0 } = {}] = [...moves].find(([, move]) => move.now.key === now.key) ?? []
    if (count >= own.length) continue
    if (rival !== undefined) moves.delete(rival)
    moves.set(who, { now, count: own.length, sceneIds: [...new Set(all.map((each) => each.sceneId))] })
  }
  // Two who are only seen together have given each other their lines, not their names.
  for (const [who, { now, sceneIds }] of moves) {
    const other = moves.get(now.who)
    if (other?.now.who === who && idMadeOf(...sceneIds) === idMadeOf(...other.sceneIds))
      for (const each of [who, now.who]) moves.delete(each)
  }
  const isStillThere = (who: Id) => named.has(who) && ![...moves.values()].some(({ now }) => now.who === who)
  for (let count = -1; count !== moves.size; ) {
    count = moves.size
    for (const [who, { now }] of moves)
      if (isStillThere(who) || (known.has(now.who) && !moves.has(now.who))) moves.delete(who)
  }
  return [...moves].flatMap(([taggingId, { now }]) => {
    const formerKeys = [...new Set(renamings.get(taggingId)!.map(({ was }) => was.key))]
    const { who, key, name, category } = now
    const acceptedId = who === key || known.has(who) ? undefined : who
    return formerKeys.includes(taggingId) ? [] : [{ key, name, category, taggingId, formerKeys, acceptedId }]
  })
}
