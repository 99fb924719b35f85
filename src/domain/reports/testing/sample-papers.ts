import { idMadeOf } from '#domain/ids'
import { sampleSchedule } from '#domain/schedule/testing/sample-schedule'
import { type PaperSource, paperSource } from '../paper-source'

/** All that the papers of a film are made of that never was: for measuring and for trying things out. */
export function samplePapers(size: Parameters<typeof sampleSchedule>[0]): { source: PaperSource; boardId: string } {
  const document = sampleSchedule(size)
  const tags = ['Cast', 'Set', 'Props', 'Wardrobe'].map((label, index) => ({
    id: idMadeOf('sample category', String(index)),
    label,
    color: 'red',
    createdAt: index,
  }))
  const source = paperSource(document, {
    projectName: 'Estuary Plays',
    scheduleId: idMadeOf('sample schedule'),
    filesUrl: 'https://velmora.example',
    production: {
      tags: Object.fromEntries(tags.map((tag) => [tag.id, tag])),
      tagOrder: [],
      sluglineColorRules: {},
      sluglineColorOrder: [],
    },
    scripts: {},
    contacts: {},
    generatedAt: 'May 1, 2026, 9:40 am',
  })
  return { source, boardId: document.production!['boards']![0]! }
}
