/*
 * Builds one schedule of four days and reads call sheets from it. Monday carries nearly
 * everything: a move, a lunch, an omitted scene, crew and times of its own. Tuesday is off,
 * Wednesday repeats a scene, and Thursday is empty. The tests share this schedule, so a change to
 * a resource or strip can move times, codes and contacts in several of them.
 */
import { expect, test } from 'vitest'
import { type Document, newSchedule, type Paragraph, richText } from '#domain/document'
import type { Id } from '#domain/ids'
import { type Entities, newEntity, scheduleIndex } from '#domain/schedule'
import { paperLanguages } from '../paper-language'
import { callSheetDay, type DaySource } from './day'

const resource = (id: Id, tagType: string, name: string, fields: Partial<Entities['production/resource']> = {}) =>
  newEntity('production/resource', { content: richText(name), category: tagType, tagType, ...fields }, id)

/**
 * Resources are given as ids with spaces between them. The id made from the number is what `strip`
 * points to, so both have to build it alike.
 */
const scene = (
  number: number,
  heading: string,
  resourceIds: string,
  fields: Partial<Entities['schedule/sheet']> = {},
) =>
  newEntity(
    'schedule/sheet',
    {
      heading,
      sceneNumber: { number },
      pageLines: 54,
      shootDuration: 60,
      resourceIds: Object.fromEntries(resourceIds.split(' ').map((id) => [id, true as const])),
      ...fields,
    },
    `scene-${number}`,
  )

const strip = (id: Id, number: number, fields: Partial<Entities['schedule/strip']> = {}) =>
  newEntity('schedule/strip', { sheetId: `scene-${number}`, ...fields }, id)

const day = (id: Id, fields: Entities['schedule/day'] = {}) => newEntity('schedule/day', fields, id)

const people: Omit<DaySource, 'document' | 'index'> = {
  projectName: 'Estuary Plays',
  language: paperLanguages.en,
  scripts: { slack: { title: 'Slack Water' } },
  contacts: {
    marga: { name: 'Marga Oller', phoneNumber: '0770 1', email: 'marga@example.com' },
    samuel: { name: 'Samuel Okoro', phoneNumber: '0770 2', email: ' ' },
    warden: { name: 'Harbour Warden', phoneNumber: '0770 3' },
  },
}

/**
 * Each resource carries one case: Quill has no contact, Tomas has a call of his own, the office
 * knows its way from the road, the watch is marked as a key contact, and the diver is deleted and
 * must appear nowhere.
 */
const resources = [
  resource('ines', 'tag/cast', 'INES VARGA', { categoryNumber: 1, contact: 'marga', remarks: richText('Wet.') }),
  resource('tomas', 'tag/cast', 'TOMAS', { categoryNumber: 2, call: richText('05:00') }),
  resource('quill', 'tag/cast', 'MRS QUILL', { categoryNumber: 5 }),
  resource('road', 'tag/set', 'SEABED ROAD', { address: 'Causeway gate', contact: 'warden' }),
  resource('office', 'tag/set', 'TIDE OFFICE', { movingTimes: { road: 20 } }),
  resource('crowd', 'tag/extra', 'Townspeople', { quantity: 60 }),
  resource('first', 'tag/crew', 'First Assistant Director', { department: 'Direction', contact: 'samuel' }),
  resource('gaffer', 'tag/crew', 'Gaffer', { department: 'Lighting', contact: 'marga' }),
  resource('third', 'tag/crew', 'Third Assistant Director', { department: 'Direction' }),
  resource('harbour', 'tag/crew', 'Harbour Watch', { contact: 'warden', keyContact: true }),
  resource('gone', 'tag/crew', 'Diver', { department: 'Water', contact: 'marga', keyContact: true, deleted: true }),
]

/**
 * The order matters: the board lists these ids as they stand, and what follows a day belongs to it
 * until the next day begins.
 */
const items: Paragraph[] = [
  day('monday', {
    callTime: 340,
    crewCall: 270,
    callTimes: { ines: { call: '06:35', pu: '' } },
    resourceIds: { first: true, gaffer: true, third: true },
    departmentNotes: { Sound: 'Gulls from five.' },
  }),
  strip('m1', 11),
  strip('m2', 3, { notes: richText('Typed for the sheet.') }),
  newEntity('schedule/banner', { content: richText('Lunch'), shootDuration: 45 }, 'lunch'),
  strip('omitted', 26, { omitted: true }),
  strip('m3', 22, { setupTime: 15 }),
  day('tuesday', { dayOff: true }),
  day('wednesday'),
  strip('w1', 3),
  day('thursday'),
]

const versionId = 'blue'
/**
 * The only script version lists no sheets. With a single script on the board it is named all the
 * same, since sheets are compared only where there are several.
 */
const schedule: Document = {
  ...newSchedule(),
  paragraphs: Object.fromEntries(
    [
      ...resources,
      ...items,
      scene(11, 'EXT. SEABED ROAD - DAWN', 'quill tomas road crowd', { synopsis: 'Nobody has come home.' }),
      scene(3, 'EXT. SEABED ROAD - DAY', 'ines tomas road', { synopsis: 'A silent band.' }),
      scene(26, 'EXT. MUDFLATS - DAY', 'ines'),
      scene(22, 'INT. TIDE OFFICE - DAY', 'tomas office'),
      newEntity(
        'schedule/script-version',
        { scriptId: 'slack', sheetIds: [], publishedAt: 1, description: 'Blue Revision' },
        versionId,
      ),
      newEntity(
        'schedule/board',
        {
          title: richText('Main'),
          days: items.map(({ id }) => id),
          inbox: [],
          settings: { startDate: '2026-05-18' },
          scriptVersions: { slack: versionId },
        },
        'board',
      ),
    ].map((entity) => [entity.id, entity]),
  ),
  production: {
    boards: ['board'],
    sheets: ['scene-11', 'scene-3', 'scene-26', 'scene-22'],
    resources: resources.map(({ id }) => id),
    scriptVersions: [versionId],
  },
}

/**
 * Each reading gets a fresh index, so no test depends on what another has read.
 */
const read = (dayId: Id) => callSheetDay({ ...people, document: schedule, index: scheduleIndex(schedule) }, dayId)

test('of several scripts a sheet names those that are shot on its day, and has the episodes of its scenes', () => {
  const { paragraphs } = schedule
  const versions = { slack: versionId, flood: 'white' }
  const white = newEntity(
    'schedule/script-version',
    { scriptId: 'flood', sheetIds: ['scene-3'], publishedAt: 1 },
    'white',
  )
  // Scenes 11 and 22 now belong to one script and scene 3 to the other. Monday shoots all three,
  // Wednesday only scene 3.
  const series: Document = {
    ...schedule,
    paragraphs: {
      ...paragraphs,
      white: { ...white, description: 'White' },
      [versionId]: { ...paragraphs[versionId]!, sheetIds: ['scene-11', 'scene-22'] },
      board: { ...paragraphs['board']!, scriptVersions: versions },
    },
  }
  const scripts = { ...people.scripts, flood: { title: 'Flood' } }
  const of = (dayId: Id) => callSheetDay({ ...people, scripts, document: series, index: scheduleIndex(series) }, dayId)
  expect(of('monday')).toMatchObject({
    version: 'Slack Water - Blue Revision · Flood - White',
    hasSeveralScripts: true,
  })
  // With one script left, its title and version stand apart instead of being joined into one text.
  expect(of('wednesday')).toMatchObject({ script: 'Flood', version: 'White' })
})

test('a day tells when and where everybody has to be, without scenes that were omitted', () => {
  const sheet = read('monday')!
  // Times are kept in minutes from midnight: 270 is 04:30 and 340 is 05:40.
  expect(sheet).toMatchObject({
    label: 'Day 1 of 4',
    date: '2026-05-18',
    crewCall: '04:30',
    callTime: '05:40',
    project: 'Estuary Plays',
    script: 'Slack Water',
    version: 'Blue Revision',
  })
  // Scene 11 runs from 340 to 400, scene 3 from 400 to 460, and lunch ends at 505. The move takes
  // 20 minutes, so scene 22 begins at 525, which is 08:45, and lasts 60 minutes with 15 of setup.
  // Omitted scene 26 takes no time. The address of the road stands only at its first scene.
  expect(
    sheet.scenes.map(({ scene, time, location, cast, synopsis, duration }) => [
      `${scene} ${time} ${duration}`,
      location,
      cast,
      synopsis,
    ]),
  ).toEqual([
    ['11 05:40 60', 'Seabed Road\nCauseway gate', 'Mrs Quill, Tomas', 'Nobody has come home.'],
    ['3 06:40 60', 'Seabed Road', 'Ines Varga, Tomas', 'Typed for the sheet.'],
    // Behind lunch and the way there.
    ['22 08:45 75', 'Tide Office', 'Tomas', ''],
  ])
  expect(sheet.scenes[0]!.contact).toEqual(people.contacts['warden'])
  expect(sheet.lines.flatMap((line) => (line.type === 'strip' ? [] : [line]))).toEqual([
    { type: 'banner', duration: 45 },
    { type: 'travel', time: '00:20', text: 'Move from Seabed Road to Tide Office' },
  ])
})

// An empty `pu` on the day is a value and not a gap, so it isn't filled from the person.
test("the day's own times hold, then those of the person; an emptied one stays empty", () => {
  const [ines, tomas, quill] = read('monday')!.cast
  expect(ines).toMatchObject({
    number: 1,
    role: 'Ines Varga',
    name: 'Marga Oller',
    call: '06:35',
    pu: '',
    remarks: 'Wet.',
    contact: '0770 1 - marga@example.com',
  })
  // Tomas has no entry on the day and gets his own call. Quill has neither, so her call stays
  // undefined.
  expect([tomas?.call, quill?.call, quill?.contact]).toEqual(['05:00', undefined, ''])
  // Monday's time for Ines doesn't carry over to another day.
  expect(read('wednesday')!.cast.find(({ id }) => id === 'ines')?.call).toBeUndefined()
})

test('codes say on which day somebody starts and finishes', () => {
  const codes = (dayId: Id) => read(dayId)!.cast.map(({ id, status }) => `${id} ${status}`)
  // Ines and Tomas are needed on Monday and Wednesday, so they start on one and finish on the
  // other. Quill has only Monday, which is her first and last day at once.
  expect(codes('monday')).toEqual(['ines SW', 'tomas SW', 'quill SWF'])
  expect(codes('wednesday')).toEqual(['ines WF', 'tomas WF'])
})

test('crew, extras and whom to call come from the resources of the day', () => {
  const { crew, background, keyContacts, departments } = read('monday')!
  // The third assistant comes before the gaffer because the crew is gathered by department.
  // Without a contact the name is empty, but the row stays.
  expect(crew.map(({ role, name, call }) => [role, name, call])).toEqual([
    ['First Assistant Director', 'Samuel Okoro', ''],
    ['Third Assistant Director', '', ''],
    ['Gaffer', 'Marga Oller', ''],
  ])
  expect(background).toEqual([{ id: 'crowd', category: 'Townspeople', quantity: 60 }])
  expect(keyContacts).toEqual([
    { name: 'Samuel Okoro', role: 'First Assistant Director', phone: '0770 2' },
    // Whom somebody has marked can be called on every day.
    { name: 'Harbour Warden', role: 'Harbour Watch', phone: '0770 3' },
  ])
  // Water is missing because only the deleted diver belongs to it. Sound has no crew and comes
  // from the day's note.
  expect(departments).toEqual(['Direction', 'Lighting', 'Sound'])
})

test('the advance is the next day on which is shot; the last day has none', () => {
  const { advanceTitle, advance } = read('monday')!
  // Tuesday is skipped as a day off but still counted, which makes Wednesday day 3 of 4.
  expect(advanceTitle).toBe('Advanced Schedule - Day 3 of 4 - Wed, May 20, 2026')
  // Wednesday sets no call time, so its first scene begins at the start of day from the settings
  // and not at Monday's 05:40.
  expect(advance.map(({ scene, time }) => [scene, time])).toEqual([['3', '08:00']])
  expect(read('thursday')).toMatchObject({ advance: [], advanceTitle: undefined, scenes: [], cast: [] })
  // This is the id of a resource, and no board has such a day.
  expect(read('gone')).toBeUndefined()
})
