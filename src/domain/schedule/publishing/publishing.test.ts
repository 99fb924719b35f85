/*
 * Takes small scripts into a schedule, one version after another, and checks what survives.
 * `script` writes and tags a document; `publish` reads it, has `publishScript` make operations of
 * it and applies them, and the schedule that comes out goes into the next call. In between, the
 * tests edit the schedule or the script as people would: they move strips, merge resources, rename
 * roles. Results are often compared as lines or names, which `read` and `namesOn` take from the
 * schedule index. Later tests also look at `respellings` alone, which ties new names to old
 * taggings before a version is published.
 */
import { expect, test } from 'vitest'
import {
  acceptFoundOps,
  acceptSuggestionsOps,
  breakdownOf,
  respellOps,
  splitScenesOps,
  tagAsNewOps,
  taggingsOf,
} from '#domain/breakdown'
import { type Document, newDocument, newParagraph, newSchedule } from '#domain/document'
import { omitSceneOps } from '#domain/edits'
import { applyOps, type OpOf, type ParagraphOp } from '#domain/operations'
import { scheduleIndex } from '..'
import {
  addResource,
  deleteResources,
  editField,
  linkResource,
  liveBoards,
  mergeResources,
  scenesOfSplit,
  setFields,
  splitResource,
  splitStrip,
  stripsNeeding,
  unlinkResource,
} from '../edits'
import { entitiesOf, entityById, newEntity, type SceneFields } from '../entities'
import { type BoardChoice, publishScript, readScript, respellings } from '.'

const categories = { cast: { kind: 'tag/cast' }, set: { kind: 'tag/set' } }
const apply = (document: Document, ...ops: readonly ParagraphOp[]): Document => applyOps({ document }, ops).document!

type SceneText = [id: string, heading: string, ...cast: string[]]

/**
 * Cues are counted from 0 within their scene: `wall 1` is the second cue of `wall`, and `wall 1
 * says` the dialogue below it. Tests rewrite cues by these ids, and a name that is given twice
 * makes two cues.
 */
const scene = ([id, heading, ...cast]: SceneText) => [
  newParagraph('scene', { withId: id, content: { text: heading } }),
  ...cast.flatMap((name, index) => [
    newParagraph('character', { withId: `${id} ${index}`, content: { text: name } }),
    newParagraph('dialogue', { withId: `${id} ${index} says`, content: { text: 'The tide is early.' } }),
  ]),
]

/** A script in which everybody is tagged whom it names. */
function script(...scenes: SceneText[]): Document {
  const document = newDocument('velmorapro', scenes.flatMap(scene))
  return tagAll(document)
}

function tagAll(document: Document): Document {
  const { scenes } = breakdownOf(document, { cast: 'cast', set: 'set' })
  // Suggestions with the same key count as one: the map keeps the last scene that offers it, at
  // the place where the key first came up.
  const found = new Map(
    [...scenes].flatMap(([id, { suggestions }]) => suggestions.map((each) => [each.key, { id, each }])),
  )
  // Operations are made for a document as it is, so each suggestion is accepted on what the one
  // before it has left.
  return [...found.values()].reduce(
    (tagged, { id, each }) => apply(tagged, ...acceptSuggestionsOps(tagged, id, [each])),
    document,
  )
}

/** What the dialog does before a version is published, without what is new in it. */
const respell = (before: Document, document: Document) =>
  apply(document, ...respellOps(document, respellings(before, document, { cast: 'cast', set: 'set' })))

/**
 * Counts on through the whole file and gives a publication its id, its time and the suffix for an
 * archived board. The first test expects `Main Schedule - 2` and `Main Schedule - 3`, so no other
 * test may publish before it.
 */
let versions = 0
interface Options {
  scriptId?: string
  board?: BoardChoice
  episode?: number
  /** The version before. */
  published?: Document
}

/**
 * Without options this is a newer version of the script `estuary` that takes the place of the main
 * board. Some tests publish onto the same schedule in several ways and rely on the one passed in
 * staying as it was.
 */
function publish(schedule: Document, document: Document, options: Options = {}): Document {
  versions += 1
  const { scriptId = 'estuary', board = { kind: 'update' }, episode, published } = options
  const ops = publishScript(schedule, {
    versionId: `version ${versions}`,
    scriptId,
    script: readScript(document, 'velmorapro', { cast: 'cast', set: 'set' }, published),
    categories,
    board,
    episode,
    now: versions,
    today: '2026-05-04',
    archivedSuffix: ` - ${versions}`,
  })
  return apply(schedule, ...ops)
}

const main = (schedule: Document) => liveBoards(schedule).find((board) => board.main)!
/**
 * Searches by the name that a resource has now and gives the first match, also if it is marked as
 * deleted. After a renaming the old name leads nowhere, so tests that still need the resource keep
 * its id.
 */
const resource = (schedule: Document, name: string) =>
  entitiesOf(schedule, 'production/resource', schedule.production?.['resources']).find(
    ({ content }) => content.text === name,
  )!

/** A board as people read it: each strip with the heading and the cast of its scene. */
function read(schedule: Document, board = main(schedule)) {
  // Numbers come from the index, headings from the sheet. `2 EXT. HARBOUR WALL - NIGHT: 1, 2` is
  // scene 2 with the cast members 1 and 2; without cast the line ends after the colon and a space.
  const { boards } = scheduleIndex(schedule)
  const rows = (ids: readonly string[]) =>
    ids.map((id) => {
      const strip = entityById(schedule, 'schedule/strip', id)
      if (!strip) return entityById(schedule, 'schedule/day', id) ? 'day' : 'banner'
      const { heading = '' } = entityById(schedule, 'schedule/sheet', strip.sheetId) ?? {}
      const { cast = [], number } = boards[board.id]!.strips[id]!
      return `${number} ${heading}: ${cast.join(', ')}${strip.omitted ? ' (omitted)' : ''}`
    })
  return { days: rows(board.days), inbox: rows(board.inbox) }
}

/**
 * Looks through the days before the inbox and takes the first match, so of a scene in two halves
 * it gives one. A published version brings sheets of its own, which is why strips are looked up
 * again by scene and not by a sheet that was found earlier.
 */
const stripOf = (schedule: Document, sceneId: string) =>
  entitiesOf(schedule, 'schedule/strip', [...main(schedule).days, ...main(schedule).inbox]).find(
    ({ sheetId }) => entityById(schedule, 'schedule/sheet', sheetId)?.sceneId === sceneId,
  )!

/**
 * Ines has three scenes here, Tomas two and Oda one. The tests below expect them as cast numbers
 * 1, 2 and 3, although Tomas is the first to speak.
 */
const first = script(
  ['toll', 'INT. TOLL HOUSE - DAY', 'TOMAS'],
  ['wall', 'EXT. HARBOUR WALL - NIGHT', 'INES', 'TOMAS'],
  ['ferry', 'INT. FERRY - DAY', 'INES', 'ODA'],
  ['loft', 'INT. NET LOFT - DAY', 'INES'],
)

test('what was decided on a board is still so after three versions of the script', () => {
  let schedule = publish(newSchedule(), first)
  // The new schedule has no start date, so `writeDefaults` takes the `today` of the publication.
  // There is no live board either, and `publishStrips` then makes the main one before it looks at
  // the choice, which says `update`.
  expect(main(schedule)).toMatchObject({ title: { text: 'Main Schedule' }, settings: { startDate: '2026-05-04' } })
  expect(read(schedule)).toEqual({
    days: [],
    inbox: [
      '1 INT. TOLL HOUSE - DAY: 2',
      '2 EXT. HARBOUR WALL - NIGHT: 1, 2',
      '3 INT. FERRY - DAY: 1, 3',
      '4 INT. NET LOFT - DAY: 1',
    ],
  })

  // Two days, a strip that was made here, a banner; Oda is somebody else's second name, Tomas has another one.
  const board = main(schedule)
  const [oda, ines, tomas] = ['Oda', 'Ines', 'Tomas'].map((name) => resource(schedule, name))
  // This sheet has no `sceneId`: no scene of the script stands behind it, and still its strip has
  // to keep its place on the board.
  const made = newEntity('schedule/sheet', { heading: 'EXT. SEA - DAWN', createdInSchedule: true }, 'sea')
  const days = ['document', 'paragraphs', board.id, 'days']
  // The ids are read from the schedule as it was before this batch, but the operations run in
  // turn: the wall can go behind `sea strip` because an earlier one has inserted that strip. Oda's
  // name keys pass to Ines before Oda is removed, so that ODA in the next version means Ines.
  schedule = apply(
    schedule,
    ['insert-paragraphs-after', { orderPath: ['document', 'production', 'sheets'], paragraphs: [made] }],
    [
      'insert-paragraphs-after',
      {
        orderPath: days,
        paragraphs: [
          newEntity('schedule/day', { callTime: 420 }, 'monday'),
          newEntity('schedule/strip', { sheetId: 'sea', shootDuration: 45 }, 'sea strip'),
          newEntity('schedule/banner', { content: { text: 'Lunch' } }, 'lunch'),
          newEntity('schedule/day', {}, 'tuesday'),
        ],
      },
    ],
    [
      'paragraphs/move',
      {
        ids: [stripOf(schedule, 'wall').id],
        fromPath: ['document', 'paragraphs', board.id, 'inbox'],
        toPath: days,
        toAfter: 'sea strip',
      },
    ],
    [
      'paragraphs/move',
      {
        ids: [stripOf(schedule, 'loft').id],
        fromPath: ['document', 'paragraphs', board.id, 'inbox'],
        toPath: days,
        toAfter: 'tuesday',
      },
    ],
    setFields(stripOf(schedule, 'wall').id, { shootDuration: 90, groupId: 'night' }),
    setFields(stripOf(schedule, 'wall').sheetId, { scriptDay: '2', excludedResourceIds: { [tomas!.id]: true } }),
    setFields(tomas!.id, { content: { text: 'Old Tomas' } }),
    setFields(ines!.id, { nameKeys: { ...ines!.nameKeys, ...oda!.nameKeys } }),
    ['remove-paragraphs-after', { orderPath: ['document', 'production', 'resources'], paragraphs: [oda as never] }],
    setFields(resource(schedule, 'Net Loft').id, { deleted: true }),
  )

  // A scene is new, one is omitted, one deleted; the loft came in once more and has another id.
  const changed = [
    ['toll', 'INT. TOLL HOUSE - DAY', 'TOMAS'],
    ['band', 'INT. BAND ROOM - DAY', 'MARTA', 'ODA'],
    ['wall', 'EXT. HARBOUR WALL - DAWN', 'INES', 'TOMAS'],
    ['loft again', 'INT. NET LOFT - DAY', 'INES'],
  ] satisfies SceneText[]
  const second = script(...changed)
  const omitted = apply(
    second,
    ...omitSceneOps({ document: second }, 'toll', { itemId: 'item', placeholderId: 'line' })!,
  )
  // The same version goes in twice, because what was carried over once has to be carried over from
  // there as well. Each round sends a board to the archive.
  for (const version of [omitted, omitted]) schedule = publish(schedule, version)
  // The ferry is gone, the band room waits as a new scene, and `loft again` lies where the loft
  // lay, though its id is another. On the wall cast number 2 is missing, since Tomas stays
  // excluded there. The band room has 1, who is Ines found by Oda's name, and 3 for Marta, the
  // number that Oda had. The sea has a number 1 of its own beside scene 1 of the script.
  expect(read(schedule)).toEqual({
    days: ['day', '1 EXT. SEA - DAWN: ', '3 EXT. HARBOUR WALL - DAWN: 1', 'banner', 'day', '4 INT. NET LOFT - DAY: 1'],
    inbox: ['1 INT. TOLL HOUSE - DAY:  (omitted)', '2 INT. BAND ROOM - DAY: 1, 3'],
  })
  expect(stripOf(schedule, 'wall')).toMatchObject({ shootDuration: 90, groupId: 'night' })
  expect(entityById(schedule, 'schedule/sheet', stripOf(schedule, 'wall').sheetId)).toMatchObject({ scriptDay: '2' })
  expect(entityById(schedule, 'schedule/day', main(schedule).days[0])).toMatchObject({ callTime: 420 })
  expect(resource(schedule, 'Net Loft')).toMatchObject({ deleted: true })
  // The suffix goes to the boards in the archive, and the live one keeps the plain name, so after
  // two further versions there are three boards and one of them is live.
  expect(
    entitiesOf(schedule, 'schedule/board', schedule.production?.['boards']).map(({ title, archived }) => [
      title.text,
      archived,
    ]),
  ).toEqual([
    ['Main Schedule - 2', true],
    ['Main Schedule - 3', true],
    ['Main Schedule', undefined],
  ])
})

test('a scene that waited before it went missing waits again, though what lay above it has its day by now', () => {
  // The loft is left out along with the ferry, so two scenes go missing, and both have to come
  // back.
  const withoutFerry = script(
    ['toll', 'INT. TOLL HOUSE - DAY', 'TOMAS'],
    ['wall', 'EXT. HARBOUR WALL - NIGHT', 'INES', 'TOMAS'],
  )
  let schedule = publish(publish(newSchedule(), first), withoutFerry)
  const list = (field: string) => ['document', 'paragraphs', main(schedule).id, field]
  schedule = apply(
    schedule,
    ['insert-paragraphs-after', { orderPath: list('days'), paragraphs: [newEntity('schedule/day', {}, 'monday')] }],
    [
      'paragraphs/move',
      { ids: [stripOf(schedule, 'toll').id], fromPath: list('inbox'), toPath: list('days'), toAfter: 'monday' },
    ],
  )
  // The toll house comes before the wall in the script but lies on `monday` now. Ferry and loft
  // must not follow it onto that day: they return to the inbox behind the wall, in the order of
  // the script.
  expect(read(publish(schedule, first))).toEqual({
    days: ['day', '1 INT. TOLL HOUSE - DAY: 2'],
    inbox: ['2 EXT. HARBOUR WALL - NIGHT: 1, 2', '3 INT. FERRY - DAY: 1, 3', '4 INT. NET LOFT - DAY: 1'],
  })
})

test('a second script finds its people in the schedule, and its strips go where they are wanted', () => {
  const episode = script(['bus', 'INT. BUS - DAY', 'ODA', 'NILS'], ['pier', 'EXT. PIER - DAY', 'TOMAS'])
  const alone = publish(newSchedule(), first)
  // Every kind starts from the same `alone`, so the outcomes can be compared. No `boardId` is
  // given, which makes `existing` fall on the main board.
  const second = (kind: BoardChoice['kind']) =>
    publish(alone, episode, { scriptId: 'second', episode: 2, board: { kind } })
  // Oda and Tomas keep the numbers 3 and 2 that they have from the first script, and Nils, who is
  // new, gets 4. The scenes of the episode are counted from 1 again. The slice skips the first
  // three strips, so the episode is seen to follow the last scene of the film.
  expect(read(second('existing')).inbox.slice(3)).toEqual([
    '4 INT. NET LOFT - DAY: 1',
    '1 INT. BUS - DAY: 3, 4',
    '2 EXT. PIER - DAY: 2',
  ])
  expect(read(second('none'))).toEqual(read(alone))
  const beside = second('new')
  // The main board keeps its four strips, and the two of the episode lie on the new board alone.
  expect(liveBoards(beside).map((board) => read(beside, board).inbox.length)).toEqual([4, 2])

  // Once more onto the board that has them: none lies there twice, and the first script stays as it is.
  const again = publish(second('existing'), episode, { scriptId: 'second', episode: 2, board: { kind: 'existing' } })
  // The board's `scriptVersions` has an entry for `second` by now. So `publishStrips` makes a new
  // version of the board although the choice says `existing`, instead of adding the sheets to the
  // inbox a second time.
  expect(read(again)).toEqual(read(second('existing')))
})

const namesOn = (schedule: Document, sceneId: string) => {
  // Names come in the order of `resourceIds`, which the expectations below compare as it is. An id
  // whose resource is gone throws here, so a strip that still points to a removed one fails the
  // test.
  const needed = scheduleIndex(schedule).boards[main(schedule).id]!.strips[stripOf(schedule, sceneId).id]!
  return needed.resourceIds.map((id) => entityById(schedule, 'production/resource', id)!.content.text)
}

/** All that can be typed on a strip; one sees on which. */
const typedOn = (sceneId: string): Required<SceneFields> => {
  // Gives 971 for `a1`, 972 for `a2` and 982 for `b2`, so the same field never has the same number
  // in two of these scenes. Within `a1` the five numbers run from 971 to 975, which shows a value
  // that landed in the wrong field. `Required` lets the type check ask for a value here once a
  // scene field is added.
  const number = 10 * sceneId.codePointAt(0)! + Number(sceneId[1])
  return {
    ...{ number: sceneId, intExt: `INT. ${sceneId}`, timeOfDay: `DUSK ${sceneId}`, pageLines: number },
    ...{ shootDuration: number + 1, setupTime: number + 2, shots: number + 3, screenTime: number + 4 },
    ...{ scriptDay: `Day ${sceneId}`, synopsis: `What happens in ${sceneId}` },
  }
}

test('what was typed on a scene stands there and nowhere else, and strips name who is still there', () => {
  const house = 'INT. HOUSE - DAY'
  const film = script(['a1', house, 'INES', 'TOMAS'], ['a2', 'EXT. WALL - DAY', 'ODA', 'NILS'])
  const series = { scriptId: 'second', episode: 2 }
  // Types one field after the other. Each edit is made for the document that the edit before it
  // has left, and the strip is looked up there again.
  const type = (schedule: Document, sceneId: string) =>
    Object.entries(typedOn(sceneId)).reduce(
      (typed, [field, value]) => apply(typed, ...editField(typed, stripOf(typed, sceneId).id, field, value)),
      schedule,
    )
  let schedule = ['a1', 'a2'].reduce(type, publish(newSchedule(), film))
  const episode = script(['b1', house, 'INES'], ['b2', house, 'TOMAS'])
  schedule = type(publish(schedule, episode, { ...series, board: { kind: 'existing' } }), 'b2')
  // The ids are taken now, because a name will not be enough later: Oda is deleted and another Oda
  // added by hand, and Nils is merged into Tomas.
  const [oda, nils, tomas] = ['Oda', 'Nils', 'Tomas'].map((name) => resource(schedule, name).id)
  const cast = { id: 'cast', kind: 'tag/cast' }
  schedule = apply(schedule, ...deleteResources([oda!]))
  schedule = apply(schedule, ...addResource(schedule, { id: 'new oda', name: 'Oda', category: cast }))
  schedule = apply(schedule, ...mergeResources(schedule, tomas!, [nils!]))

  // A scene like the first one comes before it, another one turns to night; the episode came in once more.
  const wall = ['a2', 'EXT. WALL - NIGHT', 'ODA', 'NILS'] satisfies SceneText
  // `a0` has the heading of `a1` and takes its place at the top, so a match by heading or by
  // position alone would give it what was typed on `a1`. In the episode both scenes have the same
  // heading and new ids, which leaves the cast to tell them apart.
  const longer = script(['a0', house, 'INES'], ['a1', house, 'INES', 'TOMAS'], wall)
  const again = script(['b3', house, 'INES'], ['b4', house, 'TOMAS'])
  // To be read from the inside out: the film, then the episode, then the film once more. `series`
  // names no board, so the episode now comes as an update, and the last round shows that the film
  // still finds what was typed before the episode changed.
  schedule = publish(publish(publish(schedule, longer), again, series), longer)

  const fields = Object.keys(typedOn('a1'))
  // Keeps the fields that can be typed and drops the rest of a paragraph, such as its id, so that
  // rows of different kinds can be compared with `typedOn`.
  const typed = (row: object) => Object.fromEntries(Object.entries(row).filter(([field]) => fields.includes(field)))
  const strips = entitiesOf(schedule, 'schedule/strip', main(schedule).inbox).map((strip) => {
    // A sheet has a length from the script even if nobody typed one, so its `pageLines` are taken
    // out of the comparison. Those of the strip stay in.
    const { sceneId, pageLines: _length, ...sheet } = entityById(schedule, 'schedule/sheet', strip.sheetId)!
    return [sceneId!, typed(strip), typed(sheet)] as const
  })
  // What was said first of a scene holds for it on all boards; when it plays, a new heading says.
  const withTime = ({ number, pageLines, scriptDay, synopsis, ...said }: SceneFields) => said
  const ofScene = ({ timeOfDay, ...all }: SceneFields) => withTime(all)
  // A strip has all ten typed fields, its sheet the six that `withTime` leaves. `a2` turned from
  // day to night, so its sheet gives up the typed time of day while the strip keeps it. `b4` has
  // what was typed on `b2`, and `b3` is empty because nothing was typed on `b1`. Sorting by scene
  // makes the order in the inbox irrelevant.
  expect(strips.toSorted(([a], [b]) => (a < b ? -1 : 1))).toEqual([
    ['a0', {}, {}],
    ['a1', typedOn('a1'), withTime(typedOn('a1'))],
    ['a2', typedOn('a2'), ofScene(typedOn('a2'))],
    ['b3', {}, {}],
    ['b4', typedOn('b2'), withTime(typedOn('b2'))],
  ])
  // Tomas stands in for Nils, who was merged into him, and there is one Oda, although two
  // resources have had that name.
  expect(namesOn(schedule, 'a2')).toEqual(['Tomas', 'Wall', 'Oda'])
})

test('what was merged stays one: all that pointed to any of them points to it, also after the next version', () => {
  let schedule = publish(newSchedule(), first)
  const [ines, oda] = ['Ines', 'Oda'].map((name) => resource(schedule, name).id) as [string, string]
  const [toll, wall, loft] = ['toll', 'wall', 'loft'].map((scene) => stripOf(schedule, scene).id) as [
    string,
    string,
    string,
  ]
  // Sets up the cases for the merge: Oda is linked by hand to the toll house, where Tomas alone
  // speaks, Ines is kept off the loft, where she does speak, and Oda off the wall, where she does
  // not.
  schedule = apply(schedule, ...linkResource(schedule, toll, oda))
  schedule = apply(schedule, ...unlinkResource(schedule, loft, ines))
  schedule = apply(schedule, ...unlinkResource(schedule, wall, oda))
  schedule = apply(schedule, setFields(oda, { contact: 'ida', linkedResources: { [ines]: true } }))

  // Ines is the target and also stands in the list of those to be merged. She has to come out of
  // it with her id, and with the contact that only Oda had.
  const merged = apply(schedule, ...mergeResources(schedule, ines, [ines, oda]))
  expect(entityById(merged, 'production/resource', oda)).toBeUndefined()
  expect(entityById(merged, 'production/resource', ines)).toMatchObject({ contact: 'ida' })
  // Looks at the merge itself, then after one more version and after two. The script goes on
  // naming ODA in the ferry, so the number of resources has to stay the same: a higher one would
  // mean that she was made anew.
  for (const version of [merged, publish(merged, first), publish(publish(merged, first), first)]) {
    expect(namesOn(version, 'toll')).toEqual(['Ines', 'Tomas', 'Toll House'])
    // Oda was kept off a strip that Ines is on, Ines off one that nobody else of them is on.
    expect(namesOn(version, 'wall')).toEqual(['Ines', 'Tomas', 'Harbour Wall'])
    expect(namesOn(version, 'loft')).toEqual(['Net Loft'])
    expect(version.production!['resources']).toHaveLength(merged.production!['resources']!.length)
  }
  // A colleague who links Oda in the same moment means who she is now.
  const without = apply(merged, setFields(toll, { resourceIds: {} }))
  expect(namesOn(without, 'toll')).toEqual(['Tomas', 'Toll House'])
  expect(namesOn(apply(without, ...linkResource(without, toll, oda)), 'toll')).toEqual(['Ines', 'Tomas', 'Toll House'])
  // A merge of the target with itself leaves nothing to do, and a role does not take in a set: in
  // both cases no operations come back.
  expect(mergeResources(schedule, ines, [ines])).toEqual([])
  expect(mergeResources(schedule, ines, [resource(schedule, 'Net Loft').id])).toEqual([])
})

test('what was split is two things in the script, too, and the next version brings neither of them back', () => {
  const schedule = publish(newSchedule(), first)
  const board = main(schedule)
  const ines = resource(schedule, 'Ines')
  const wall = stripOf(schedule, 'wall').id
  const halved = apply(schedule, ...splitStrip(schedule, wall, { id: 'second half', now: 1 }))
  const split = {
    resourceId: ines.id,
    boardId: board.id,
    stripIds: ['second half', stripOf(schedule, 'ferry').id],
    name: 'Young Ines',
  }
  // Ines is in the wall, the ferry and the loft, and since the wall lies there in two halves, that
  // makes four strips.
  expect(stripsNeeding(scheduleIndex(halved).boards[board.id]!, ines.id)).toHaveLength(4)

  // Half a scene stays as the script has it.
  const scenes = scenesOfSplit(halved, split)
  expect(scenes.map(({ version }) => version?.sceneId)).toEqual(['ferry'])
  // The script gets a tagging of its own for the young Ines in the ferry scene. Its id goes to
  // `splitResource` under the script's id, so that the next version of the script can find `young`
  // instead of adding one more resource.
  const { taggingId, ops } = splitScenesOps(first, {
    taggingIds: Object.keys(ines.taggingIds!),
    sceneIds: ['ferry'],
    name: split.name,
  })!
  const retagged = apply(first, ...ops)
  const after = apply(
    halved,
    ...splitResource(halved, split, { id: 'young', taggings: new Map([['estuary', taggingId]]) }),
  )
  for (const version of [after, publish(after, retagged), publish(publish(after, retagged), retagged)]) {
    expect(namesOn(version, 'ferry')).toEqual(['Oda', 'Ferry', 'Young Ines'])
    expect(namesOn(version, 'loft')).toEqual(['Ines', 'Net Loft'])
    const { strips } = scheduleIndex(version).boards[main(version).id]!
    // The wall is scene 2, and no other number here begins with a 2, so these are its two halves.
    // The script knows nothing of them and has INES in the scene as a whole; that one half needs
    // her and the other the young one has to be kept by the schedule.
    const halves = Object.values(strips).filter(({ number }) => number.startsWith('2'))
    expect(halves.map(({ resourceIds }) => [resourceIds.includes(ines.id), resourceIds.includes('young')])).toEqual([
      [true, false],
      [false, true],
    ])
    expect(version.production!['resources']).toHaveLength(after.production!['resources']!.length)
  }
  // Without strips there is nothing to split off, and no operations come back.
  expect(splitResource(halved, { ...split, stripIds: [] }, { id: 'none', taggings: new Map() })).toEqual([])
})

test('sets and small roles are numbered as they come, however late somebody tagged them', () => {
  const names = ['TOLL HOUSE', 'FERRY', 'NET LOFT']
  const untagged = newDocument(
    'velmorapro',
    names.flatMap((name, index) => scene([`s${index}`, `INT. ${name} - DAY`, `GUEST ${index}`])),
  )
  // Collects the suggestions of an untagged script, a set and a guest for each of the three
  // scenes, so that they can be accepted in any order.
  const found = [...breakdownOf(untagged, { cast: 'cast', set: 'set' }).scenes].flatMap(([sceneId, { suggestions }]) =>
    suggestions.map((suggestion) => ({ sceneId, suggestion })),
  )
  const numbersOf = (document: Document) => {
    const schedule = publish(newSchedule(), document)
    return entitiesOf(schedule, 'production/resource', schedule.production?.['resources']).map(
      ({ content, categoryNumber }) => `${categoryNumber} ${content.text}`,
    )
  }
  // The numbers have to follow the script whether the tags were made from the front or from the
  // back. Both sides are sorted, as the order in which resources are stored does not matter here.
  const inOrder = ['1 Toll House', '2 Ferry', '3 Net Loft', '1 Guest 0', '2 Guest 1', '3 Guest 2'].toSorted()
  expect(numbersOf(apply(untagged, ...acceptFoundOps(untagged, found))).toSorted()).toEqual(inOrder)
  expect(numbersOf(apply(untagged, ...acceptFoundOps(untagged, found.toReversed()))).toSorted()).toEqual(inOrder)
})

test('a scene that nobody touched keeps its length, wherever its pages end now', () => {
  const lines = (count: number) => Array.from({ length: count }, () => 'Low water.').join('\n')
  const page = (id: string, count: number) => [
    ...scene([id, `INT. ${id} - DAY`]),
    newParagraph('action', { withId: `${id} text`, content: { text: lines(count) } }),
  ]
  const lengths = (schedule: Document) =>
    entitiesOf(schedule, 'schedule/strip', main(schedule).inbox).map(
      ({ sheetId }) => entityById(schedule, 'schedule/sheet', sheetId)?.pageLines,
    )
  // The wall has the same 28 lines and the ferry the same 20 in both scripts. The toll house grows
  // from 20 lines to 25, which moves the page breaks for whatever comes after it.
  const before = newDocument('velmorapro', [...page('toll', 20), ...page('wall', 28), ...page('ferry', 20)])
  const schedule = publish(newSchedule(), before)
  const [, ...others] = lengths(schedule)
  const longer = newDocument('velmorapro', [...page('toll', 25), ...page('wall', 28), ...page('ferry', 20)])
  const [first, ...unchanged] = lengths(publish(schedule, longer))
  expect(first).toBeGreaterThan(lengths(schedule)[0]!)
  // Equal lengths would prove little if the layout had stayed the same. That is why the longer
  // script also goes into an empty schedule below: there the later scenes do get other lengths, so
  // here the old ones must have been kept.
  expect(unchanged).toEqual(others)
  // It does change the paper that they take.
  expect(lengths(publish(newSchedule(), longer)).slice(1)).not.toEqual(others)
})

test('who is called something else in the script is so in the schedule, and keeps number and contact', () => {
  // The first of `cues` is the name of a tagging, the others are ids of paragraphs. With `Odette`,
  // `Oda` and `ferry 1` the tagging becomes Odette and the cue ODETTE. The tagging keeps its id,
  // so the script still points to the same element and `publish` needs no version before.
  const called = (name: string, ...cues: string[]) =>
    [taggingsOf(first).find(({ content }) => content.text === cues[0])!.id, ...cues.slice(1)].map((id, place) =>
      setFields(id, { content: { text: place === 0 ? name : name.toUpperCase() } }),
    )
  const renamed = apply(first, ...called('Odette', 'Oda', 'ferry 1'), ...called('Thomas', 'Tomas', 'toll 0', 'wall 1'))
  const before = publish(newSchedule(), first)
  const [oda, tomas] = ['Oda', 'Tomas'].map((name) => resource(before, name))
  const schedule = apply(
    before,
    setFields(oda!.id, { contact: 'ida' }),
    setFields(tomas!.id, { content: { text: 'Old Tomas' } }),
  )
  const after = publish(publish(schedule, renamed), renamed)
  // Nobody renamed Oda in the schedule, so she follows the script and becomes Odette. Tomas was
  // called Old Tomas there, and this name stays although the script says Thomas by now.
  expect(resource(after, 'Odette')).toMatchObject({ id: oda!.id, categoryNumber: oda!.categoryNumber, contact: 'ida' })
  expect(namesOn(after, 'toll')).toEqual(['Old Tomas', 'Toll House'])
  expect(after.production!['resources']).toHaveLength(before.production!['resources']!.length)
})

// A row says what is replaced in `first` and which remark stands under a name afterwards;
// undefined means a new element without one. HARBOUR to HARBOR is close enough for the same place,
// while ATTIC for the only scene of the loft is another set, and the loft keeps its remark. If two
// roles take one new name, as with INA, one of them goes on under it and the other stays behind
// with her own remark.
test.each<[what: string, respelled: Record<string, string>, remarks: Record<string, string | undefined>]>([
  ['a role is spelled otherwise', { TOMAS: 'THOMAS' }, { Thomas: 'about Tomas' }],
  ['a place is spelled otherwise', { HARBOUR: 'HARBOR' }, { 'Harbor Wall': 'about Harbour Wall' }],
  ['a scene plays elsewhere', { 'NET LOFT': 'ATTIC' }, { Attic: undefined, 'Net Loft': 'about Net Loft' }],
  ['a role is two roles', { 'toll TOMAS': 'TIM', 'wall TOMAS': 'TOM' }, { Tim: undefined, Tom: undefined }],
  ['two roles are a new one', { INES: 'INA', ODA: 'INA' }, { Ina: 'about Ines', Oda: 'about Oda' }],
  ['two roles change names', { INES: 'ODA', ODA: 'INES' }, { Ines: 'about Oda', Oda: 'about Ines' }],
  [
    'a role has the name of another',
    { INES: 'INES B', TOMAS: 'INES' },
    { 'Ines B': 'about Ines', Ines: 'about Tomas' },
  ],
  ['a role takes over from another', { INES: 'TOMAS' }, { Tomas: 'about Tomas', Ines: 'about Ines' }],
])('what was typed about somebody stays with them when %s', (_what, respelled, remarks) => {
  const before = publish(newSchedule(), first)
  const people = entitiesOf(before, 'production/resource', before.production!['resources'])
  // Everybody gets a remark with the name they have at first, so that one can read later which
  // element a name leads to.
  const typed = apply(
    before,
    ...people.map(({ id, content }) => setFields(id, { remarks: { text: `about ${content.text}` } })),
  )
  const changes = Object.values(first.paragraphs).flatMap(({ id, kind, content }): OpOf<'set-fields'>[] => {
    // The scene's id is put before the text, so a key can mean a single scene: cue `toll 0` reads
    // `toll TOMAS`, matches the key of that name and becomes TIM, while `wall 1` becomes TOM.
    // Texts are taken from `first`, and a paragraph changes once at most, so when INES and ODA
    // change names, neither is turned back.
    const found = Object.keys(respelled).find((key) => `${id.split(' ')[0]} ${content?.text}`.includes(key))
    if ((kind !== 'scene' && kind !== 'character') || found === undefined) return []
    const text = content!.text.replace(found.replace(/^[a-z]+ /, ''), respelled[found]!)
    return [['set-fields', { id, old: {}, new: { content: { text } } }]]
  })
  // Here the new names have been tagged already when they are respelled, so taggings made in the
  // meantime have to give way to the old ones. On the way back below nothing is tagged in between,
  // and that has to work as well.
  const rewritten = respell(first, tagAll(apply(first, ...changes)))
  const after = publish(typed, rewritten, { published: first })
  for (const [name, remark] of Object.entries(remarks)) expect(resource(after, name).remarks?.text, name).toBe(remark)
  // Puts the first wording back into the paragraphs that were changed. The taggings are left as
  // they are, so this is one more rewriting, compared with `rewritten` as the version before.
  const texts = changes.map(([, { id }]): ParagraphOp => {
    const { content } = first.paragraphs[id!]!
    return ['set-fields', { id, old: {}, new: { content } }]
  })
  const back = publish(after, respell(rewritten, apply(rewritten, ...texts)), { published: rewritten })
  // People are looked up by id here: under their old id they need both their first name and their
  // remark, which a new element with the right name would not have.
  for (const { id, content } of people)
    expect(entityById(back, 'production/resource', id)).toMatchObject({
      content,
      remarks: { text: `about ${content.text}` },
    })
  expect(namesOn(back, 'wall')).toEqual(['Ines', 'Tomas', 'Harbour Wall'])
})

test('a role that is spelled otherwise stays the same element, whose first name is free for somebody else', () => {
  const write = (document: Document, ids: readonly string[], text: string) =>
    apply(document, ...ids.map((id) => setFields(id, { content: { text } })))
  let schedule = publish(newSchedule(), first)
  const { id } = resource(schedule, 'Tomas')
  let before = first
  // Two respellings in a row, each compared with the version just before it, so TOM REED is traced
  // to THOMAS and not to the first name.
  for (const name of ['THOMAS', 'TOM REED']) {
    const document = respell(before, write(before, ['toll 0', 'wall 1'], name))
    schedule = publish(schedule, document, { published: before })
    before = document
  }
  // The number of taggings is the same after both rounds: the old one was renamed and none was
  // added.
  expect(taggingsOf(before)).toHaveLength(taggingsOf(first).length)
  expect(resource(schedule, 'Tom Reed').id).toBe(id)
  expect(namesOn(schedule, 'wall')).toEqual(['Ines', 'Tom Reed', 'Harbour Wall'])

  const joined = write(before, ['loft 0'], 'TOMAS')
  // A cue of Ines now says TOMAS, but Tom Reed still has his own cues, so this is nobody's new
  // spelling. There are no operations, and the very same document comes back.
  expect(respell(before, joined)).toBe(joined)
  schedule = publish(schedule, tagAll(joined), { published: before })
  expect(namesOn(schedule, 'loft')).toEqual(['Net Loft', 'Tomas'])
  // The new Tomas has the name with which the other one began. He has to be another element, or
  // what was noted about Tom Reed would pass to him.
  expect(resource(schedule, 'Tomas').id).not.toBe(id)
  expect(resource(schedule, 'Tom Reed').id).toBe(id)
})

/**
 * The scenes for the table below. Pete and the clerk share `a`, Pete is in `b` without the clerk,
 * and the clerk is in `c` without Pete and speaks there twice. `a` and `b` play in the same set.
 */
const deck = ['a', 'EXT. FERRY DECK - DAY', 'PETE', 'CLERK'] satisfies SceneText
const night = ['b', 'EXT. FERRY DECK - NIGHT', 'PETE'] satisfies SceneText
const bridge = ['c', 'EXT. BRIDGE - DAY', 'CLERK', 'CLERK'] satisfies SceneText

// `now` has a list for each scene, first the heading and then the cues; an empty text or a missing
// list leaves things as they are. The last column leads from a new name to the old one. When Pete
// and the clerk trade names, `night` shows who is who, because Pete alone is in it. With `deck`
// alone it could as well be a trade of lines, and nothing is found.
test.each<[what: string, scenes: SceneText[], now: string[][], respelled: Record<string, string>]>([
  ['a set has another name', [deck, night], [['EXT. QUAY - DAY'], ['EXT. QUAY - NIGHT']], { Quay: 'Ferry Deck' }],
  ['a set of one scene says more', [deck], [['EXT. FERRY, UPPER DECK']], { 'Ferry, Upper Deck': 'Ferry Deck' }],
  ['a room is another one', [deck], [['EXT. FERRY DECK 2']], {}],
  ['the only scene of a set plays elsewhere', [deck], [['EXT. QUAY']], {}],
  ['all scenes of a set play in one that was there', [deck, night, bridge], [['EXT. BRIDGE'], ['EXT. BRIDGE']], {}],
  ['all scenes of a set go inside', [deck, night], [['INT. CABIN'], ['INT. CABIN']], {}],
  ['a set is left by some of its scenes', [deck, night], [['EXT. QUAY']], {}],
  ['a set becomes two', [deck, night], [['EXT. QUAY'], ['EXT. PIER']], {}],
  ['two sets become one', [deck, night, bridge], [['EXT. QUAY'], ['EXT. QUAY'], ['EXT. QUAY']], {}],
  [
    'a role has the name of another',
    [deck, night, bridge],
    [
      ['', 'PETE B', 'PETE'],
      ['', 'PETE B'],
      ['', 'PETE', 'PETE'],
    ],
    { 'Pete B': 'Pete', Pete: 'Clerk' },
  ],
  [
    'two roles change names',
    [deck, night],
    [
      ['', 'CLERK', 'PETE'],
      ['', 'CLERK'],
    ],
    { Clerk: 'Pete', Pete: 'Clerk' },
  ],
  ['two roles who are always together change lines', [deck], [['', 'CLERK', 'PETE']], {}],
])('%s', (_what, scenes, now, expected) => {
  const before = script(...scenes)
  const changes = now.flatMap((texts, scene) =>
    texts.flatMap((text, place) => {
      // Place 0 is the heading and has the id of the scene; a cue stands one place further than
      // its own count, so the text at place 1 of scene `a` goes to `a 0`.
      const id = scenes[scene]![0]
      return text ? [setFields(place === 0 ? id : `${id} ${place - 1}`, { content: { text } })] : []
    }),
  )
  const rewritten = apply(before, ...changes)
  const found = respellings(before, rewritten, { cast: 'cast', set: 'set' })
  expect(
    Object.fromEntries(found.map(({ name, taggingId }) => [name, before.paragraphs[taggingId]!.content!.text])),
  ).toEqual(expected)
  // What somebody has made of a new name in the meantime becomes the old element, under that name.
  const respelled = respell(before, tagAll(rewritten))
  for (const { name, taggingId } of found)
    expect(
      taggingsOf(respelled)
        .filter(({ content }) => content.text === name)
        .map(({ id }) => id),
    ).toEqual([taggingId])
  // Compared with the same version before, a respelled script has nothing left to find, so
  // respelling it once more would change nothing.
  expect(respellings(before, respelled, { cast: 'cast', set: 'set' })).toEqual([])
})

test('what one episode calls otherwise is still itself in the others, and nobody there becomes somebody else', () => {
  // The prefix gives both episodes scene ids of their own, `1a` and `2a`, while headings and roles
  // are the same, so that they share their resources in the schedule.
  const again = (prefix: string) => [deck, night, bridge].map(([id, ...texts]): SceneText => [prefix + id, ...texts])
  const [one, two] = [script(...again('1')), script(...again('2'))]
  const series = { scriptId: 'second', episode: 2, board: { kind: 'existing' } } as const
  const schedule = publish(publish(newSchedule(), one), two, series)
  const now = { 'FERRY DECK': 'QUAY', BRIDGE: 'BRIDGES', PETE: 'PETE B', CLERK: 'PETE' }
  const changes = Object.values(two.paragraphs).flatMap(({ id, kind, content }) => {
    // The first name that a text contains decides, and it is replaced once. So a cue CLERK becomes
    // PETE and is not taken on to PETE B. Taggings are left out, since giving them their new names
    // is up to `respell`.
    const found = Object.entries(now).find(([name]) => kind !== 'production/tagging' && content?.text.includes(name))
    return found ? [setFields(id, { content: { text: content!.text.replace(...found) } })] : []
  })
  const after = publish(schedule, tagAll(respell(two, apply(two, ...changes))), { ...series, published: two })
  const names = (id: string) => namesOn(after, id).toSorted()
  // The first episode keeps Pete, the clerk and the ferry deck, while the second has Pete B, Pete
  // and the quay in their places. The bridge is the exception: BRIDGES is nearly the same name,
  // and the shared set takes it in both episodes.
  expect(['1a', '1c', '2a', '2c'].map(names)).toEqual([
    ['Clerk', 'Ferry Deck', 'Pete'],
    ['Bridges', 'Clerk'],
    ['Pete', 'Pete B', 'Quay'],
    ['Bridges', 'Pete'],
  ])
})

test('a role that somebody has marked in its only cue is the same one under another name, marked there again or not', () => {
  // Written without `script`, which would have tagged the role already; here the tagging has to
  // come from a mark in the cue.
  const before = newDocument('velmorapro', scene(['a', 'INT. TOLL HOUSE - DAY', 'PETE']))
  const tag = (document: Document, name: string) =>
    apply(
      document,
      ...tagAsNewOps(
        document,
        { paragraphId: 'a 0', field: 'content', start: 0, end: name.length },
        { name, category: 'cast' },
      ).ops,
    )
  const tagged = tag(before, 'PETE')
  const [pete] = taggingsOf(tagged)
  const rewritten = apply(tagged, setFields('a 0', { content: { text: 'PETER' } }))
  // After the renaming the cue is left alone, marked again by hand, or tagged from the
  // suggestions. `tagAll` also tags the set, so the cast is picked out before counting. In all
  // three cases one role may be left, with the id of the first tagging; the name is compared
  // without regard to capitals.
  for (const document of [rewritten, tag(rewritten, 'PETER'), tagAll(rewritten)]) {
    const found = taggingsOf(respell(tagged, document)).filter(({ category }) => category === 'cast')
    expect(found.map(({ id, content }) => [id, content.text.toLowerCase()])).toEqual([[pete!.id, 'peter']])
  }
})
