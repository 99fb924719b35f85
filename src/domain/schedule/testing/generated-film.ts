/*
 * Builds a whole schedule document from a seed: sets first, then roles, scenes, travel times and
 * strips, since the later ones refer to ids of the earlier. The draws in the body come in turn
 * from one seeded source, so one that is added, removed or moved changes what is drawn after it.
 */
import { pick, seededChoices } from '#domain/choices'
import { type Document, newSchedule, type Paragraph } from '#domain/document'
import { type Id, idMadeOf } from '#domain/ids'
import { type Entities, type EntityKind, newEntity, type ScheduleSettings } from '../entities'

/**
 * A film that nobody has scheduled yet, on one board. It is made like real ones: a few people are nearly everywhere and
 * most of them at one place, half of all scenes play at few places, and some are very long. The first days have their
 * lunch already, and how long some scenes and strips take was typed.
 */
export function generatedFilm(
  seed: number,
  strips = 80 + seededChoices(seed)(321),
  own: ScheduleSettings = {},
): Document {
  const choose = seededChoices(seed)
  const chance = () => (choose(1e6) + 1) / 1e6
  /** Rather one of the first. */
  const early = (count: number, skew: number) => Math.min(count - 1, Math.floor(count * chance() ** skew))
  const paragraphs: Record<Id, Paragraph> = {}
  // The id is made from kind and number, so a number used twice for one kind would replace the
  // first entity.
  const make = <K extends EntityKind>(kind: K, number: number, fields: Entities[K]): Id => {
    const id = idMadeOf('film', kind, String(number))
    paragraphs[id] = newEntity(kind, fields, id)
    return id
  }
  const list = <T>(length: number, item: (index: number) => T) => Array.from({ length }, (_, index) => item(index))
  // Dividing by 1.3 puts some rooms in one place: 0 and 1 are both in Place 0, 4 and 5 in Place 3.
  const sets = list(Math.round(strips / 4) + choose(10), (index) =>
    make('production/resource', index, {
      content: { text: `Place ${Math.floor(index / 1.3)} - Room ${index}` },
      category: 'set',
      tagType: 'tag/set',
    }),
  )
  // Roles are numbered from 1001, which keeps their ids apart from those of the sets, counted from
  // 0.
  const role = (categoryNumber: number, name: string) =>
    make('production/resource', 1000 + categoryNumber, {
      content: { text: `${name} ${categoryNumber}` },
      category: 'cast',
      tagType: 'tag/cast',
      categoryNumber,
    })
  const leads = list(5 + choose(5), (index) => role(index + 1, 'Lead'))
  const locals = list(Math.round(strips / 4) + choose(20), (index) => ({
    id: role(leads.length + index + 1, 'Local'),
    set: sets[early(sets.length, 1.5)],
  }))
  const sheets = list(strips, (index) => {
    const set = sets[early(sets.length, 1.7)]!
    // A lead may be drawn twice; as keys of `resourceIds` the two become one.
    const cast = [
      ...list(1 + choose(3), () => leads[early(leads.length, 1.6)]!),
      ...locals.filter((local) => local.set === set && choose(3) === 0).map(({ id }) => id),
    ]
    // Between about a third of a page and three pages, and four times that for about one scene in
    // 25.
    const pages = Math.exp(2.2 * chance() - 1.1) * (choose(25) === 0 ? 4 : 1)
    const time = pick(choose, ['DAY', 'DAY', 'DAY', 'NIGHT', 'NIGHT', 'DUSK'])
    return make('schedule/sheet', index, {
      sceneNumber: { number: index + 1 },
      heading: `${pick(choose, ['INT.', 'INT.', 'EXT.'])} PLACE - ${time}`,
      pageLines: Math.max(7, Math.round(54 * pages)),
      resourceIds: Object.fromEntries([set, ...cast].map((id) => [id, true as const])),
    })
  })
  for (const to of sets) {
    const movingTimes = Object.fromEntries(
      sets.filter((from) => from !== to && choose(4) === 0).map((from) => [from, 20]),
    )
    paragraphs[to] = { ...paragraphs[to]!, movingTimes }
  }
  // About one in six gets 15 to 180 minutes. It is drawn anew for the scene and for its strip, so
  // the two may differ.
  const typed = () => (choose(6) === 0 ? { shootDuration: 15 + 15 * choose(12) } : {})
  for (const id of sheets) paragraphs[id] = { ...paragraphs[id]!, ...typed() }
  const inbox = sheets.map((sheetId, index) => make('schedule/strip', index, { sheetId, ...typed() }))
  // A flat list in which a day is followed by its lunch; the strips all wait in the inbox.
  const days = list(Math.round(strips / 10), (index) => [
    make('schedule/day', index, {}),
    make('schedule/banner', index, { content: { text: 'Lunch' }, shootDuration: 30 + 30 * choose(2) }),
  ]).flat()
  const resources = [...sets, ...leads, ...locals.map(({ id }) => id)]
  const settings = { startDate: '2026-05-04', ...own }
  const board = make('schedule/board', 1, { title: { text: 'Main Schedule' }, main: true, days, inbox, settings })
  return { ...newSchedule(), paragraphs, production: { boards: [board], sheets, resources, scriptVersions: [] } }
}
