/*
 * Plays random but repeatable lives of a film and checks that its schedule, updated version after
 * version, reads like one made afresh from the same script. A Film holds the script, the schedule
 * and a second record of what people typed, linked, laid and tagged. Each round publishes, plans
 * the board, respells names, publishes again and then rewrites scenes for the next round. After
 * each publishing, what the board says is compared with a new schedule over which that record is
 * laid. The record has to be kept in step with each change, or the comparison is wrong.
 */
import { expect, test } from 'vitest'
import {
  acceptFoundOps,
  breakdownOf,
  changeCategoryOps,
  entityNameKey,
  keepNameOp,
  mergeTaggingsOps,
  nameKeyOf,
  respellOps,
  tagAsNewOps,
  taggingById,
  taggingsByName,
  taggingsOf,
  tagSceneAsNewOps,
  tagSceneOps,
  tagTextOps,
} from '#domain/breakdown'
import { pick, seededChoices } from '#domain/choices'
import {
  type Document,
  newDocument,
  newParagraph,
  newSchedule,
  type Paragraph,
  sceneHeadingParts,
  titleCase,
} from '#domain/document'
import { omitSceneOps, unomitSceneOps } from '#domain/edits'
import { type Id, idMadeOf } from '#domain/ids'
import { applyOps, deleteOps, type ParagraphOp } from '#domain/operations'
import { editField, linkResource, liveBoards, unlinkResource } from '../edits'
import { entitiesOf, entityById, stripsOf } from '../entities'
import { scheduleIndex } from '../schedule-index'
import { layStrips } from '../scheduler'
import { stripTexts } from '../strip-texts'
import { formerSelves } from '../versions'
import { publishScript, readScript, respellings } from '.'

/**
 * The kinds that publishing gets for each category, whereas `named` holds the category names that
 * go to the breakdown. Props are missing from `named`: here they come only from words that are
 * tagged, or from a role that is made one.
 */
const categories = { cast: { kind: 'tag/cast' }, set: { kind: 'tag/set' }, props: { kind: 'tag/props' } }
const named = { cast: 'cast', set: 'set' }
const apply = (document: Document, ops: readonly ParagraphOp[]): Document => applyOps({ document }, ops).document!

const places = ['RATION OFFICE', 'TOWN HALL', 'HARBOUR', 'NET LOFT', 'FERRY', 'TOWN HALL - ATTIC', 'MUDFLATS']
const roles = ['POTTER', 'INES', 'TOMAS', 'ODA', 'NILS', 'MARTA', 'PETE', 'GUARD 1', 'GUARD 2']
const things = ['lantern', 'ledger', 'rope', 'Corridor']

type Choose = ReturnType<typeof seededChoices>

/** A film with everything that happens to one: its script, and what people decide on its board. */
class Film {
  /**
   * One counter serves ids, headings and new names, so no two of them share a number. It rises in
   * the order of the calls, which the seed decides: the same seed makes the same film again.
   */
  private made = 0
  /**
   * The names that new cues are drawn from. `respell` replaces them, so that scenes written later
   * use the new names.
   */
  private people = roles
  private readonly cut: Paragraph[][] = []
  /** Scene → the day on which it is shot, as it was called when it was new. */
  private readonly laid = new Map<Id, Id>()
  document: Document
  /** The script as the schedule has it. */
  private before?: Document
  schedule = newSchedule()
  /** Scene → field → what somebody typed. */
  readonly typed = new Map<Id, Record<string, unknown>>()
  /** Scene → resource → whether somebody wants it there, whatever the script says. */
  private readonly wanted = new Map<Id, Record<Id, boolean>>()
  /** Scene → what somebody gave to it, whatever its text says. */
  private readonly given = new Map<Id, Id[]>()
  /** What a heading or a cue says → the element that was made of it. */
  private readonly madeOf = new Map<string, Id>()
  /** What a scene took on paper when its lines were new. */
  private readonly lengths = new Map<Id, { shape: Id | undefined; pageLines: number | undefined }>()

  constructor(
    private readonly choose: Choose,
    sceneCount: number,
  ) {
    // The arrow functions below are fields, set before this body runs, so `newScene` can be called
    // here.
    this.document = newDocument('velmorapro', Array.from({ length: sceneCount }, () => this.newScene()).flat())
  }

  private id = () => idMadeOf('film', String(this.made++))
  private paragraph = (kind: string, text: string) => newParagraph(kind, { withId: this.id(), content: { text } })
  /** None looks like another one, which it would be taken for. */
  private heading = () => `${pick(this.choose, ['INT.', 'EXT.'])} ${pick(this.choose, places)} - DAY ${this.made++}`
  /**
   * A cue and exactly one line of dialogue. 'loses somebody' counts on this pair when it removes
   * two paragraphs.
   */
  private speech = () => [
    this.paragraph('character', pick(this.choose, this.people)),
    this.paragraph('dialogue', 'The tide is early.'),
  ]
  /**
   * The heading comes first and the action second. The rewritings below take them by these places.
   */
  private newScene = () => [
    this.paragraph('scene', this.heading()),
    this.paragraph('action', `A ${pick(this.choose, things)} lies there.`),
    ...Array.from({ length: this.choose(4) }, this.speech).flat(),
  ]

  /** Without those that are nowhere. */
  private elements = () => {
    // Hides the list of headings above: here it is where each element occurs in the breakdown.
    const { places } = breakdownOf(this.document, named)
    return taggingsOf(this.document).filter(({ id }) => places.has(id))
  }

  private change = (...ops: readonly ParagraphOp[]) => {
    this.document = apply(this.document, ops)
  }

  /**
   * Groups the paragraphs under their headings, and drops what stands before the first one.
   * Omitted headings go only after the grouping, so that their paragraphs don't end up in the
   * scene before.
   */
  private scenes(): Paragraph[][] {
    const scenes: Paragraph[][] = []
    for (const id of this.document.order) {
      const paragraph = this.document.paragraphs[id]!
      if (paragraph.kind === 'scene') scenes.push([])
      scenes.at(-1)?.push(paragraph)
    }
    return scenes.filter(([heading]) => !heading!.omitted)
  }

  private write = ({ id }: Paragraph, text: string) =>
    this.change(['set-fields', { id, old: {}, new: { content: { text } } }])

  /**
   * Scenes are drawn blindly, so each of these has to do nothing where it doesn't fit. The keys
   * are also what a failing test prints as the story of the film.
   */
  private readonly rewritings: Readonly<Record<string, (scene: Paragraph[]) => void>> = {
    'plays elsewhere': ([heading]) => this.write(heading!, this.heading()),
    'comes later': (scene) => {
      // The scene drawn may stand before or after this one, so it can also come earlier. If it is
      // the same scene, its last paragraph is among those to be moved and can't be their target,
      // so nothing happens.
      const target = pick(this.choose, this.scenes()).at(-1)!
      if (!scene.includes(target))
        this.change(['paragraphs/move', { ids: scene.map(({ id }) => id), toAfter: target.id }])
    },
    grows: (scene) =>
      this.change([
        'insert-paragraphs-after',
        {
          after: scene.at(-1)!.id,
          paragraphs: [
            ...Array.from({ length: 1 + this.choose(9) }, () => this.paragraph('action', 'Low water.')),
            ...this.speech(),
          ],
        },
      ]),
    'loses somebody': (scene) => {
      // -1 if nobody speaks. A cue can't be at 0, where the heading is, so there is a paragraph
      // before it to remove after.
      const cue = scene.findIndex(({ kind }) => kind === 'character')
      if (cue > 0)
        this.change(['remove-paragraphs-after', { after: scene[cue - 1]!.id, paragraphs: scene.slice(cue, cue + 2) }])
    },
    'is cut': (scene) => {
      if (this.scenes().length <= 5) return
      this.change(['remove-paragraphs-after', { paragraphs: scene }])
      // Kept with its ids, by which its earlier sheet is found when it comes back. It also keeps
      // its text: a scene cut before a role was respelled returns with the old name in its cues.
      this.cut.push(scene)
    },
    'what was cut is back': (scene) => {
      // If nothing was cut, the list is empty and no paragraph is inserted.
      const paragraphs = this.cut.splice(this.choose(this.cut.length), 1).flat()
      this.change(['insert-paragraphs-after', { after: scene.at(-1)!.id, paragraphs }])
    },
    'is omitted': ([heading]) =>
      this.scenes().length > 5 &&
      this.change(
        ...(omitSceneOps({ document: this.document }, heading!.id, { itemId: this.id(), placeholderId: this.id() }) ??
          []),
      ),
    'what was omitted is back': () => {
      const items = this.document.order.flatMap((id) => this.document.paragraphs[id]!.omittedItemId ?? [])
      const item = this.document.paragraphs[pick(this.choose, ['', ...items])]
      if (item) this.change(...unomitSceneOps({ document: this.document }, item))
    },
    'is new': (scene) =>
      this.change(['insert-paragraphs-after', { after: scene.at(-1)!.id, paragraphs: this.newScene() }]),
    'one role becomes another': () => {
      const [from, to] = [pick(this.choose, this.people), pick(this.choose, this.people)]
      // Whoever still has scenes without a word is the same person under both names.
      if ([...this.given.values()].flat().includes(this.madeOf.get(entityNameKey('cast', from)) ?? '')) return
      // All cues of one role go to the other, unlike a respelling: if the other was known and
      // keeps its own name, two people have become one, and `respellings` must not carry the first
      // one over.
      for (const paragraph of this.scenes().flat())
        if (paragraph.kind === 'character' && paragraph.content!.text === from) this.write(paragraph, to)
    },
    'has its day': ([heading]) =>
      this.change([
        'set-fields',
        { id: heading!.id, old: {}, new: { scriptDay: String(this.choose(4)), synopsis: pick(this.choose, things) } },
      ]),
    'an element is renamed': () => {
      // With `undefined` among them there is something to draw even if no element exists yet. The
      // other rewritings of elements do the same.
      const tagging = pick(this.choose, [undefined, ...this.elements()])
      if (!tagging) return
      // Takes the tagging as it was before its text changes. `madeOf` isn't touched: cues go on
      // saying the old name, and must still lead to this element, which is now expected under its
      // new one.
      this.change(keepNameOp(tagging))
      this.write(this.document.paragraphs[tagging.id]!, `${tagging.content.text} Bailey ${this.made++}`)
    },
    'a role is no role': () => {
      const role = pick(this.choose, [undefined, ...this.elements()])
      if (role?.category === 'cast') this.change(...changeCategoryOps(this.document, [role.id], 'props'))
    },
    'two elements are one': () => {
      const [one, other] = [1, 2].map(() => pick(this.choose, [undefined, ...this.elements()]))
      if (one && other && one.category === other.category)
        this.change(...mergeTaggingsOps(this.document, one.id, [other.id]))
    },
    'needs somebody silent': ([heading]) => {
      const { id } = heading!
      const known = pick(this.choose, [undefined, ...this.elements()])
      const boy = { name: 'A boy', category: 'cast' }
      this.change(...(known ? tagSceneOps(known.id, id) : tagSceneAsNewOps(this.document, id, boy)))
      // A new tagging is the last in the list, which is how it is found here.
      const tagging = known ?? taggingsOf(this.document).at(-1)!
      this.given.set(id, [...(this.given.get(id) ?? []), tagging.id])
    },
    'has a word tagged': ([, { id, content } = { id: '' }]) => {
      const thing = things.find((each) => content?.text.includes(each))
      if (!thing) return
      const start = content!.text.indexOf(thing)
      const words = { paragraphId: id, field: 'content', start, end: start + thing.length }
      const category = thing === 'Corridor' ? 'set' : 'props'
      // A word that is already an element gets another occurrence of it. Tagging it as new once
      // more would make two elements of the same name.
      const known = taggingsByName(this.document).get(entityNameKey(category, thing))
      this.change(
        ...(known ? tagTextOps(words, known.id) : tagAsNewOps(this.document, words, { name: thing, category }).ops),
      )
    },
    'loses its words': ([, { id, content } = { id: '' }]) =>
      content && this.change(['change-content', { id, textOps: deleteOps(0, content) }]),
  }

  rewrite(): string[] {
    return Array.from({ length: 12 }, () => {
      const what = pick(this.choose, Object.keys(this.rewritings))
      const scene = pick(this.choose, this.scenes())
      this.rewritings[what]!(scene)
      return what
    })
  }

  /** The dialog knows who is only called otherwise, and proposes to tag whom nobody has tagged; some fold that away. */
  publish(version: number, addsElements = this.choose(4) > 0): void {
    // There is nothing to compare the first version with. Later on, `before` must still be the
    // version published last, so it is replaced only at the very end, after `published` has read
    // it, too.
    const respelled = this.before ? respellings(this.before, this.document, named) : []
    this.change(...respellOps(this.document, respelled))
    // All old keys go before any new one is set. If POTTER and INES change names, one loop would
    // set INES for the first and then delete it as the former key of the second, and INES would
    // lead to nobody.
    for (const { formerKeys } of respelled) for (const key of formerKeys) this.madeOf.delete(key)
    for (const { key, taggingId } of respelled) this.madeOf.set(key, taggingId)
    // By key, so that a role suggested in several scenes is accepted once, with the last of these
    // scenes.
    const found = new Map(
      [...breakdownOf(this.document, named).scenes].flatMap(([sceneId, { suggestions }]) =>
        suggestions.map((suggestion) => [suggestion.key, { sceneId, suggestion }] as const),
      ),
    )
    if (addsElements) {
      this.change(...acceptFoundOps(this.document, [...found.values()]))
      // The new taggings are at the end, in the order of `found`, so they are matched by place. If
      // nothing was found, slice(-0) gives the whole list, but then there are no keys to go
      // through.
      const made = taggingsOf(this.document).slice(-found.size)
      for (const [place, key] of [...found.keys()].entries()) this.madeOf.set(key, made[place]!.id)
    }
    this.schedule = this.published(this.schedule, version)
    this.before = this.document
  }

  /** Whom of these each scene needs, whatever they are called. */
  needed(of: readonly Id[]): Record<Id, readonly Id[]> {
    const { facts } = scheduleIndex(this.schedule).scenes
    const strips = stripsOf(this.schedule, liveBoards(this.schedule)[0]!)
    const sheets = strips.map(({ sheetId }) => entityById(this.schedule, 'schedule/sheet', sheetId)!)
    // Keyed by scene, since sheets are made anew with each version. Resources that aren't in `of`
    // are left out, so those that came later don't disturb the comparison.
    return Object.fromEntries(
      sheets.map(({ id, sceneId = '' }) => [sceneId, facts[id]!.resourceIds.filter((each) => of.includes(each))]),
    )
  }

  /** What all paragraphs of a kind name. Not those that somebody has given to scenes, or made one with others. */
  private names(kind: 'character' | 'scene'): string[] {
    const given = new Set([...this.given.values()].flat())
    const merged = new Set(Object.values(this.document.paragraphs).map(({ mergedInto }) => mergedInto))
    return this.scenes()
      .flat()
      .filter((paragraph) => paragraph.kind === kind)
      .map(({ content }) => (kind === 'scene' ? sceneHeadingParts(content!.text).location.trim() : content!.text))
      .filter((name) => {
        // Only names whose element still stands for itself: one merged into another leads to a
        // different id. A name is listed once for each paragraph that has it, which `respell`
        // needs to count places.
        const id = this.madeOf.get(entityNameKey(kind === 'scene' ? 'set' : 'cast', name))
        return id !== undefined && taggingById(this.document, id)?.id === id && !merged.has(id) && !given.has(id)
      })
  }

  private readonly respellings: Readonly<Record<string, (name: string, other: string) => Record<string, string>>> = {
    'a role is respelled': (name) => ({ [name]: `${name}Y${this.made++}` }),
    'a role has the name of another': (name, other) => ({ [name]: `${name}Y${this.made++}`, [other]: name }),
    'two roles change names': (name, other) => ({ [name]: other, [other]: name }),
  }

  /** Somebody has another name everywhere, and so has a place that several scenes have. */
  respell(): string {
    // Sorted, equal names are neighbours, so the filter leaves those that at least two scenes
    // have. A place in a single scene wouldn't be recognised: OTHER61 is more than one letter, and
    // its digits keep `saysMore` from accepting it.
    const places = this.names('scene').toSorted()
    const place = pick(
      this.choose,
      places.filter((each, index) => each === places[index - 1]),
    )
    const renamed = `OTHER${this.made++} ${place}`
    const roles = [...new Set(this.names('character'))]
    const what = pick(this.choose, Object.keys(this.respellings))
    const [name, other] = [pick(this.choose, roles), pick(this.choose, roles)]
    const now = name === undefined || other === undefined || name === other ? {} : this.respellings[what]!(name, other)
    // Goes once through the scenes as they were, so a cue that was just changed isn't changed back
    // when two roles swap names.
    for (const paragraph of this.scenes().flat()) {
      const { text } = paragraph.content ?? { text: '' }
      if (paragraph.kind === 'character' && now[text]) this.write(paragraph, now[text])
      if (paragraph.kind === 'scene' && sceneHeadingParts(text).location.trim() === place)
        this.write(paragraph, text.replace(new RegExp(place!, 'i'), renamed))
    }
    this.people = this.people.map((each) => now[each] ?? each)
    return what
  }

  published(schedule: Document, version: number): Document {
    // The script id stays the same, because sheets are looked up only among versions of the same
    // script.
    const publication = {
      versionId: `version ${version}`,
      scriptId: 'film',
      script: readScript(this.document, 'velmorapro', named, this.before),
      categories,
      board: { kind: 'update' },
      now: version,
      today: '2026-05-04',
      archivedSuffix: '',
    } as const
    return apply(schedule, publishScript(schedule, publication))
  }

  /** An assistant director lays what waits into days, and types what they know. */
  plan(): void {
    const board = liveBoards(this.schedule)[0]!
    const { ops } = layStrips(this.schedule, scheduleIndex(this.schedule), board.id, board.inbox)
    this.schedule = apply(this.schedule, ops)
    const days = this.days(this.schedule)
    for (const strip of stripsOf(this.schedule, board)) {
      const { sceneId = '' } = entityById(this.schedule, 'schedule/sheet', strip.sheetId)!
      if (days.has(strip.id)) this.laid.set(sceneId, days.get(strip.id)!)
      const others = entitiesOf(this.schedule, 'production/resource', this.schedule.production!['resources'])
        .filter(({ category }) => category !== 'set')
        .map(({ id }) => id)
      const resource = this.choose(8) > 0 ? undefined : pick(this.choose, others)
      if (resource) {
        // The last decision about a resource in a scene counts, and replaces an earlier one.
        const isWanted = this.choose(2) > 0
        const edit = isWanted ? linkResource : unlinkResource
        this.schedule = apply(this.schedule, edit(this.schedule, strip.id, resource))
        this.wanted.set(sceneId, { ...this.wanted.get(sceneId), [resource]: isWanted })
      }
      if (this.choose(8) > 0) continue
      // 'typed' can't equal a script day that 'has its day' sets, which is a number, so it stays
      // what somebody typed.
      const [field, value] = pick(this.choose, [
        ['shootDuration', 15 * (1 + this.choose(20))],
        ['scriptDay', 'typed'],
        ['shots', 1 + this.choose(9)],
      ] as const)
      this.schedule = apply(this.schedule, editField(this.schedule, strip.id, field, value))
      this.typed.set(sceneId, { ...this.typed.get(sceneId), [field]: value })
    }
  }

  /** The strips of a board with their days. */
  private days(schedule: Document): Map<Id, Id> {
    const board = liveBoards(schedule)[0]!
    let day = ''
    // Days and strips stand in one list, and a strip belongs to the last day before it: d1, s1,
    // s2, d2, s3 gives s1 and s2 to d1, and s3 to d2. Strips that aren't laid have no entry.
    return new Map(
      board.days.flatMap((id): [Id, Id][] => {
        if (entityById(schedule, 'schedule/day', id)) day = formerSelves(schedule, id).at(-1) ?? id
        return entityById(schedule, 'schedule/strip', id) ? [[id, day]] : []
      }),
    )
  }

  /** What each scene says on the board. */
  read(schedule: Document): Record<Id, Record<string, unknown>> {
    const index = scheduleIndex(schedule)
    const board = liveBoards(schedule)[0]!
    const days = this.days(schedule)
    return Object.fromEntries(
      stripsOf(schedule, board).map((strip) => {
        const entry = index.boards[board.id]!.strips[strip.id]!
        const { sceneId = '', shape, pageLines } = entityById(schedule, 'schedule/sheet', strip.sheetId)!
        const {
          cast: _numbers,
          eighths: _length,
          estimate: _time,
          ...texts
        } = stripTexts(schedule, index.scenes, entry, strip.id)
        // Names instead of ids, and sorted, so that two schedules with resources of their own can
        // be compared.
        const needed = entry.resourceIds.map((id) => nameKeyOf(entityById(schedule, 'production/resource', id)!))
        return [sceneId, { ...texts, shape, pageLines, day: days.get(strip.id), needed: needed.toSorted() }]
      }),
    )
  }

  /** The elements of a scene as one finds them with a pencil. */
  private elementsIn([heading, ...others]: Paragraph[]) {
    const elementOf = (id: Id) => taggingById(this.document, id)!
    const set = this.madeOf.get(entityNameKey('set', sceneHeadingParts(heading!.content!.text).location))
    // From the heading, the cues, the tagged words and what was given to the scene. Names that
    // nobody has tagged are `undefined` and drop out below; elements that were merged fall
    // together in the set.
    const ids = [
      set,
      ...others.map(({ kind, content }) =>
        kind === 'character' ? this.madeOf.get(entityNameKey('cast', content!.text)) : undefined,
      ),
      ...others.flatMap(({ content }) => content?.ranges?.map(({ attrs }) => attrs['production-tagging']) ?? []),
      ...(this.given.get(heading!.id) ?? []),
    ]
    const needed = new Set(ids.flatMap((id) => (id ? nameKeyOf(elementOf(id)) : [])))
    return { needed: [...needed].toSorted(), ...(set && { set: titleCase(elementOf(set).content.text) }) }
  }

  /** What a new schedule of this script would say, but for what people decided. */
  expected(version: number) {
    const fresh = this.read(this.published(newSchedule(), version))
    for (const scene of this.scenes()) Object.assign(fresh[scene[0]!.id]!, this.elementsIn(scene))
    for (const [sceneId, scene] of Object.entries(fresh)) {
      // A scene of as many lines as before keeps its length, whatever others do to the ends of its pages.
      const shape = scene['shape'] as Id | undefined
      // Only a new shape brings a new length. If a scene had 12 lines and comes to 13 with the
      // same shape, 12 is still expected. This remembers across versions, so `expected` has to run
      // once for each, in order.
      const known = this.lengths.get(sceneId)
      if (shape !== undefined && known?.shape !== shape)
        this.lengths.set(sceneId, { shape, pageLines: scene['pageLines'] as number })
      const needed = new Set(scene['needed'] as string[])
      for (const [id, isWanted] of Object.entries(this.wanted.get(sceneId) ?? {})) {
        const name = nameKeyOf(entityById(this.schedule, 'production/resource', id)!)
        if (isWanted) needed.add(name)
        else needed.delete(name)
      }
      scene['needed'] = [...needed].toSorted()
      // What was typed comes last and wins over the script. A scene that was never laid gets an
      // undefined day, which `toEqual` treats like a missing one.
      Object.assign(scene, { day: this.laid.get(sceneId) }, this.lengths.get(sceneId), this.typed.get(sceneId))
    }
    return fresh
  }
}

test('a film that is rewritten five times says after each update what a new schedule would say', () => {
  for (let seed = 1; seed <= 20; seed++) {
    const film = new Film(seededChoices(seed), seed === 1 ? 40 : 14)
    const done: string[] = []
    // Without a second argument, `undefined` is passed on and `publish` draws for itself whether
    // elements are added.
    const publish = (version: number, addsElements?: true) => {
      film.publish(version, addsElements)
      expect(film.read(film.schedule), `film ${seed}, version ${version}: ${done.join(', ')}`).toEqual(
        film.expected(version),
      )
    }
    for (let version = 1; version <= 6; version++) {
      publish(version)
      film.plan()
      // Taken after planning and before respelling, so that links made by hand are among what must
      // stay the same.
      const known = film.schedule.production!['resources'] ?? []
      const needed = film.needed(known)
      done.push(film.respell())
      publish(version + 0.5, true)
      expect(film.needed(known), `film ${seed}, version ${version}: whoever is respelled is the same`).toEqual(needed)
      // Published at the start of the next round. What the sixth round rewrites isn't published
      // any more, which leaves five rewritings that are checked.
      done.push(...film.rewrite())
    }
  }
}, 300_000)
