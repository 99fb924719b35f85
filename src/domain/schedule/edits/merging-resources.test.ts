/*
 * Checks that merging resources holds up when two people change the same document at once. Each
 * test builds both edits from one starting document, transforms them against each other and
 * expects the same result whichever is applied first. A further merge on that joint result then
 * has to gather what the simultaneous edits left on a merged resource.
 */
import { expect, test } from 'vitest'
import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { applyOps, completeOps, type ParagraphOp, transformBatches } from '#domain/operations'
import { entityById } from '../entities'
import { scheduleIndex } from '../schedule-index'
import { sampleSchedule } from '../testing/sample-schedule'
import { mergeResources } from './merging-resources'
import { resourcesOf } from './resources'
import { setFields } from './steps'

const apply = (document: Document, ops: readonly ParagraphOp[]): Document => applyOps({ document }, ops).document!

/**
 * One count per strip, in board order, so two documents compare by position; it tells how many
 * resources a strip needs, not which.
 */
const neededOnStrips = (document: Document): number[] =>
  Object.values(scheduleIndex(document).boards).flatMap(({ strips }) =>
    Object.values(strips).map(({ resourceIds }) => resourceIds.length),
  )

test('two who merge at once, each into what the other takes away, lose nothing of what was merged', () => {
  const sample = sampleSchedule({ scenes: 12, days: 2, resources: 12, boards: 1 })
  const category = resourcesOf(sample)[0]?.category
  const [ines, ida, oda] = resourcesOf(sample).flatMap((each) => (each.category === category ? each.id : [])) as [
    Id,
    Id,
    Id,
  ]
  // Only a resource that gets merged away is given this contact, so finding it on another one
  // shows that it was carried over.
  const document = apply(sample, [setFields(ines, { contact: 'mara' })])
  const merge = (into: Id, from: Id) => completeOps({ document }, mergeResources(document, into, [from]))
  const mine = merge(ida, ines)
  // First the other merge takes this one's target into a third resource, then the two merges run
  // in opposite directions.
  for (const [into, theirs] of [
    [oda, merge(oda, ida)],
    [ines, merge(ines, ida)],
  ] as const) {
    const [mineNow, theirsNow] = transformBatches([mine], [theirs])
    const both = apply(apply(document, mine), theirsNow.flat())
    expect(apply(apply(document, theirs), mineNow.flat())).toEqual(both)
    // Their merge takes ida away, yet its paragraph must still hold what mine wrote to it.
    expect(entityById(both, 'production/resource', ida)).toMatchObject({ contact: 'mara', mergedIds: { [ines]: true } })
    expect(neededOnStrips(both).every((count) => count > 0)).toBe(true)

    // Once more, and it is as both wanted it.
    const again = apply(both, mergeResources(both, into, [ida]))
    const taggingIds = Object.assign({}, ...[ines, ida].map((id) => document.paragraphs[id]!['taggingIds']))
    expect(entityById(again, 'production/resource', into)).toMatchObject({ contact: 'mara', taggingIds })
    // The yardstick is a single merge on the starting document; ines is no source where it is the
    // target.
    const inTurn = apply(document, mergeResources(document, into, into === ines ? [ida] : [ines, ida]))
    expect(neededOnStrips(again)).toEqual(neededOnStrips(inTurn))
  }
})

test('a detail that somebody writes while another one merges its resource away is still there', () => {
  const document = sampleSchedule({ scenes: 12, days: 2, resources: 12, boards: 1 })
  const category = resourcesOf(document)[0]?.category
  const [ines, ida] = resourcesOf(document).flatMap((each) => (each.category === category ? each.id : [])) as [Id, Id]
  const merge = completeOps({ document }, mergeResources(document, ida, [ines]))
  const write = completeOps({ document }, [setFields(ines, { address: 'Pier 4' })])
  const [mergeNow, writeNow] = transformBatches([merge], [write])
  const both = apply(apply(document, merge), writeNow.flat())
  expect(apply(apply(document, write), mergeNow.flat())).toEqual(both)
  expect(entityById(both, 'production/resource', ines)).toMatchObject({ address: 'Pier 4' })
  // The first merge was worked out before the address existed, so only a new one can copy it to
  // ida.
  const again = apply(both, mergeResources(both, ida, [ines]))
  expect(entityById(again, 'production/resource', ida)).toMatchObject({ address: 'Pier 4' })
})
