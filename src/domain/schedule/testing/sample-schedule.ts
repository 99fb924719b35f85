/*
 * Builds a whole schedule document in memory, with as many scenes, days, resources and boards as
 * asked for. Resources and sheets are made first, then the one script version that holds the
 * sheets, and last the boards, whose strips point back at those sheets. `make` puts each entity
 * into the shared `paragraphs` and hands back its id, so that later steps refer to earlier ones by
 * id alone.
 */
import type { Document, Paragraph } from '#domain/document'
import { newSchedule } from '#domain/document'
import { type Id, idMadeOf } from '#domain/ids'
import { type Entities, type EntityKind, newEntity } from '../entities'

interface SampleSize {
  scenes: number
  days: number
  resources: number
  boards?: number
}

const places = ['TOLL HOUSE', 'HARBOUR WALL', 'SEABED ROAD', 'BAND ROOM', 'MUDFLATS', 'NET LOFT', 'FERRY']
const times = ['DAY', 'NIGHT', 'MORNING']

/** The schedule of a film that never was, the same each time: for measuring and for trying things out. */
export function sampleSchedule({ scenes, days, resources, boards = 3 }: SampleSize): Document {
  const paragraphs: Record<Id, Paragraph> = {}
  // The kind goes into the id along with the number, so resource 0 and sheet 0 are made from
  // different parts. A number must not come twice for one kind, or the later entity takes the
  // place of the earlier one.
  const make = <K extends EntityKind>(kind: K, number: number | string, fields: Entities[K]): Id => {
    const entity = newEntity(kind, fields, idMadeOf('sample', kind, String(number)))
    paragraphs[entity.id] = entity
    return entity.id
  }
  const count = (length: number) => Array.from({ length }, (_, index) => index)
  const tagging = (index: number) => idMadeOf('sample tagging', String(index))
  // With 8 resources this is 2: resources 0 and 1 are cast, 2 and 3 are sets, and 4 to 7 are
  // props.
  const cast = Math.ceil(resources / 4)
  const resourceIds = count(resources).map((index) =>
    make('production/resource', index, {
      content: { text: `Resource ${index + 1}` },
      category: idMadeOf('sample category', String(index % 4)),
      tagType: index < cast ? 'tag/cast' : index < 2 * cast ? 'tag/set' : 'tag/prop',
      categoryNumber: (index % cast) + 1,
      taggingIds: { [tagging(index)]: true },
      ...(index % 9 === 0 && { availability: [{ from: '2026-05-04', to: '2026-06-30' }] }),
      ...(index >= cast &&
        index < 2 * cast && { movingTimes: { [idMadeOf('sample', 'production/resource', String(cast))]: 15 } }),
    }),
  )
  const scene = (index: number) => idMadeOf('sample scene', String(index))
  const sheetIds = count(scenes).map((index) =>
    make('schedule/sheet', index, {
      sceneId: scene(index),
      sceneNumber: { number: index + 1 },
      heading: `${index % 3 ? 'INT.' : 'EXT.'} ${places[index % places.length]} - ${times[index % times.length]}`,
      pageLines: 7 + ((index * 17) % 90),
      synopsis: 'Ines carries forty years of ledgers out to the toll house.',
      ...(index % 2 && { shootDuration: 60 + (index % 4) * 30 }),
    }),
  )
  const sceneTaggings = Object.fromEntries(
    count(scenes).map((index) => {
      // The same resource may come up twice. With 8 resources, scene 5 finds 1, 1, 3 and 3, which
      // end as two taggings.
      const found = [index % cast, (index * 3) % cast, cast + (index % cast), (index * 7) % resources]
      return [scene(index), Object.fromEntries(found.map((resource) => [tagging(resource), true as const]))]
    }),
  )
  const scriptId = idMadeOf('sample script')
  const version = make('schedule/script-version', 1, { scriptId, sheetIds, publishedAt: 1, sceneTaggings })
  const boardIds = count(boards).map((board) => {
    // The board is part of the number because each board has strips of its own, while the sheets
    // behind them are shared.
    const strip = (index: number) => make('schedule/strip', `${board} ${index}`, { sheetId: sheetIds[index]! })
    // 100 scenes on 10 days make 9 a day and leave 10 for the inbox. 10 scenes on 4 days are
    // rounded up to 3 a day, so the last day gets one and the inbox stays empty.
    const perDay = Math.ceil((scenes * 0.9) / days)
    return make('schedule/board', board, {
      title: { text: board === 0 ? 'Main Schedule' : `Board ${board + 1}` },
      ...(board === 0 && { main: true as const }),
      settings: { startDate: '2026-05-04' },
      scriptVersions: { [scriptId]: version },
      days: count(days).flatMap((day) => [
        make('schedule/day', `${board} ${day}`, {}),
        ...count(scenes)
          .slice(day * perDay, (day + 1) * perDay)
          .map(strip),
      ]),
      inbox: count(scenes)
        .slice(days * perDay)
        .map(strip),
    })
  })
  return {
    ...newSchedule(),
    paragraphs,
    production: { boards: boardIds, sheets: [], resources: resourceIds, scriptVersions: [version] },
  }
}
