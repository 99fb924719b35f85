import { expect, test } from 'vitest'
import { acceptSuggestionsOps, breakdownOf, splitScenesOps } from '#domain/breakdown'
import { type Document, newDocument, newParagraph, newSchedule } from '#domain/document'
import { omitSceneOps } from '#domain/edits'
import { applyOps, type ParagraphOp } from '#domain/operations'
import { scheduleIndex } from '..'
import {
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
import { entitiesOf, entityById, newEntity } from '../entities'
import { type BoardChoice, publishScript, readScript } from '.'

const categories = { cast: { kind: 'tag/cast' }, set: { kind: 'tag/set' } }
const apply = (document: Document, ...ops: readonly ParagraphOp[]): Document => applyOps({ document }, ops).document!

type SceneText = [id: string, heading: string, ...cast: string[]]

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
  const found = new Map(
    [...scenes].flatMap(([id, { suggestions }]) => suggestions.map((each) => [each.key, { id, each }])),
  )
  return [...found.values()].reduce(
    (tagged, { id, each }) => apply(tagged, ...acceptSuggestionsOps(tagged, id, [each])),
    document,
  )
}

let versions = 0
interface Options {
  scriptId?: string
  board?: BoardChoice
  episode?: number
}

function publish(schedule: Document, document: Document, options: Options = {}): Document {
  versions += 1
  const { scriptId = 'estuary', board = { kind: 'update' }, episode } = options
  const ops = publishScript(schedule, {
    versionId: `version ${versions}`,
    scriptId,
    script: readScript(document, 'velmorapro', { cast: 'cast', set: 'set' }),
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
const resource = (schedule: Document, name: string) =>
  entitiesOf(schedule, 'production/resource', schedule.production?.['resources']).find(
    ({ content }) => content.text === name,
  )!

/** A board as people read it: each strip with the heading and the cast of its scene. */
function read(schedule: Document, board = main(schedule)) {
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

const stripOf = (schedule: Document, sceneId: string) =>
  entitiesOf(schedule, 'schedule/strip', [...main(schedule).days, ...main(schedule).inbox]).find(
    ({ sheetId }) => entityById(schedule, 'schedule/sheet', sheetId)?.sceneId === sceneId,
  )!

const first = script(
  ['toll', 'INT. TOLL HOUSE - DAY', 'TOMAS'],
  ['wall', 'EXT. HARBOUR WALL - NIGHT', 'INES', 'TOMAS'],
  ['ferry', 'INT. FERRY - DAY', 'INES', 'ODA'],
  ['loft', 'INT. NET LOFT - DAY', 'INES'],
)

test('what was decided on a board is still so after three versions of the script', () => {
  let schedule = publish(newSchedule(), first)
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
  const made = newEntity('schedule/sheet', { heading: 'EXT. SEA - DAWN', createdInSchedule: true }, 'sea')
  const days = ['document', 'paragraphs', board.id, 'days']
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
  for (const version of [omitted, omitted]) schedule = publish(schedule, version)
  expect(read(schedule)).toEqual({
    days: ['day', '1 EXT. SEA - DAWN: ', '3 EXT. HARBOUR WALL - DAWN: 1', 'banner', 'day', '4 INT. NET LOFT - DAY: 1'],
    inbox: ['1 INT. TOLL HOUSE - DAY:  (omitted)', '2 INT. BAND ROOM - DAY: 1, 3'],
  })
  expect(stripOf(schedule, 'wall')).toMatchObject({ shootDuration: 90, groupId: 'night' })
  expect(entityById(schedule, 'schedule/sheet', stripOf(schedule, 'wall').sheetId)).toMatchObject({ scriptDay: '2' })
  expect(entityById(schedule, 'schedule/day', main(schedule).days[0])).toMatchObject({ callTime: 420 })
  expect(resource(schedule, 'Net Loft')).toMatchObject({ deleted: true })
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

test('a second script finds its people in the schedule, and its strips go where they are wanted', () => {
  const episode = script(['bus', 'INT. BUS - DAY', 'ODA', 'NILS'], ['pier', 'EXT. PIER - DAY', 'TOMAS'])
  const alone = publish(newSchedule(), first)
  const second = (kind: BoardChoice['kind']) =>
    publish(alone, episode, { scriptId: 'second', episode: 2, board: { kind } })
  expect(read(second('existing')).inbox.slice(3)).toEqual([
    '4 INT. NET LOFT - DAY: 1',
    '1 INT. BUS - DAY: 3, 4',
    '2 EXT. PIER - DAY: 2',
  ])
  expect(read(second('none'))).toEqual(read(alone))
  const beside = second('new')
  expect(liveBoards(beside).map((board) => read(beside, board).inbox.length)).toEqual([4, 2])

  // Once more onto the board that has them: none lies there twice, and the first script stays as it is.
  const again = publish(second('existing'), episode, { scriptId: 'second', episode: 2, board: { kind: 'existing' } })
  expect(read(again)).toEqual(read(second('existing')))
})

const namesOn = (schedule: Document, sceneId: string) => {
  const needed = scheduleIndex(schedule).boards[main(schedule).id]!.strips[stripOf(schedule, sceneId).id]!
  return needed.resourceIds.map((id) => entityById(schedule, 'production/resource', id)!.content.text)
}

test('what was merged stays one: all that pointed to any of them points to it, also after the next version', () => {
  let schedule = publish(newSchedule(), first)
  const [ines, oda] = ['Ines', 'Oda'].map((name) => resource(schedule, name).id) as [string, string]
  const [toll, wall, loft] = ['toll', 'wall', 'loft'].map((scene) => stripOf(schedule, scene).id) as [
    string,
    string,
    string,
  ]
  schedule = apply(schedule, ...linkResource(schedule, toll, oda))
  schedule = apply(schedule, ...unlinkResource(schedule, loft, ines))
  schedule = apply(schedule, ...unlinkResource(schedule, wall, oda))
  schedule = apply(schedule, setFields(oda, { contact: 'ida', linkedResources: { [ines]: true } }))

  const merged = apply(schedule, ...mergeResources(schedule, ines, [ines, oda]))
  expect(entityById(merged, 'production/resource', oda)).toBeUndefined()
  expect(entityById(merged, 'production/resource', ines)).toMatchObject({ contact: 'ida' })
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
  expect(stripsNeeding(scheduleIndex(halved).boards[board.id]!, ines.id)).toHaveLength(4)

  // Half a scene stays as the script has it.
  const scenes = scenesOfSplit(halved, split)
  expect(scenes.map(({ version }) => version?.sceneId)).toEqual(['ferry'])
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
    const halves = Object.values(strips).filter(({ number }) => number.startsWith('2'))
    expect(halves.map(({ resourceIds }) => [resourceIds.includes(ines.id), resourceIds.includes('young')])).toEqual([
      [true, false],
      [false, true],
    ])
    expect(version.production!['resources']).toHaveLength(after.production!['resources']!.length)
  }
  expect(splitResource(halved, { ...split, stripIds: [] }, { id: 'none', taggings: new Map() })).toEqual([])
})
