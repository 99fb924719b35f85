/*
 * Builds a script full of tagged words and measures what its breakdown costs after a typed letter
 * and after the merging of a hundred things. taggedScript adds things and marks to a sample as
 * operations, and other measurements can use it with their own sizes and categories. Both timings
 * include applying the operations as well as working out the breakdown anew.
 */
import { breakdownOf, mergeTaggingsOps, newTagging, tagTextOps } from '#domain/breakdown'
import type { Document } from '#domain/document'
import { sampleScript } from '#domain/document/sample-script'
import { type Id, idMadeOf } from '#domain/ids'
import { applyOps, type ParagraphOp } from '#domain/operations'
import { type Figure, time } from './figures'

/**
 * One index gives one id, so marks and merges can name a thing without looking it up.
 */
const thing = (index: number) => idMadeOf('thing', String(index))

interface TaggedScript {
  pages: number
  taggings: number
  marks: number
  categoryIds: readonly Id[]
}

/** A sample script in which somebody marked a word in every other paragraph. */
export function taggedScript({ pages, taggings, marks, categoryIds }: TaggedScript): Document {
  const document = sampleScript({ pages, seed: 1 })
  const things = Array.from({ length: taggings }, (_, index) =>
    newTagging(`Thing ${index}`, { withId: thing(index), category: categoryIds[index % categoryIds.length]! }),
  )
  // More than eight characters, so that a mark which ends at 6 lies within the text.
  const written = document.order.filter((id) => (document.paragraphs[id]!.content?.text.length ?? 0) > 8)
  const ops = Array.from({ length: marks }, (_, index): readonly ParagraphOp[] => {
    // Steps of seven scatter the marks and wrap round at the end. With 800 things, mark 5 goes to
    // written paragraph 35, covers characters 1 to 6 and names thing 5; mark 805 names thing 5
    // again.
    const paragraphId = written[(index * 7) % written.length]!
    return tagTextOps({ paragraphId, field: 'content', start: index % 4, end: 6 }, thing(index % taggings))
  })
  // The things go in before the marks that refer to them.
  return applyOps({ document }, [
    ['insert-paragraphs-after', { orderPath: ['document', 'production', 'taggings'], paragraphs: things }],
    ...ops.flat(),
  ]).document!
}

/** What a script's breakdown costs with each letter that somebody writes meanwhile, and when it is put in order. */
export async function measureBreakdown(): Promise<Figure[]> {
  let document = taggedScript({ pages: 400, taggings: 800, marks: 2000, categoryIds: ['props'] })
  const categories = { cast: 'cast', set: 'set' }
  // Done once outside the clock, so that even the first run follows an earlier breakdown, as it
  // would while somebody writes.
  breakdownOf(document, categories)
  const [first] = document.order as [string]
  const afterLetter = await time(20, () => {
    const typed: ParagraphOp = ['change-content', { id: first, textOps: [{ pos: 0, insert: 'x' }] }]
    // Kept for the next run: with the runs for warming up, forty letters pile up in the first
    // paragraph.
    document = applyOps({ document }, [typed]).document!
    breakdownOf(document, categories)
  })
  // Things 1 to 100; thing 0 is the one they are merged into.
  const hundred = Array.from({ length: 100 }, (_, index) => thing(index + 1))
  const merging = await time(10, () => {
    // The result stays local, so each run merges the same hundred things again.
    const merged = applyOps({ document }, mergeTaggingsOps(document, thing(0), hundred)).document!
    breakdownOf(merged, categories)
  })
  return [
    { what: 'the breakdown of 400 pages with 2,000 marks, after a letter', value: afterLetter, limit: 4, unit: 'ms' },
    { what: 'a hundred things in it become one', value: merging, limit: 50, unit: 'ms' },
  ]
}
