/*
 * Takes sample scripts through paginating, locking, editing and paginating again, and checks which
 * labels the pages then bear. lockPages and unlockPagesOps only give operations; applyOps makes
 * the document that has them, which must be paginated afresh before its labels are read. The cases
 * cover text put in between pages, pages cut out, unlocking and locking again, and two scripts
 * that strain the lock.
 */
import { expect, test } from 'vitest'
import { buildDocumentFormat, type Document, mainOrder, newParagraph } from '#domain/document'
import { sampleScript } from '#domain/document/sample-script'
import { stashParagraphsOps, unstashOps } from '#domain/edits'
import { applyOps, handOver, type ParagraphOp, splitParagraphOp } from '#domain/operations'
import { lockPages, pageLockCounts, unlockPagesOps } from './page-locks'
import { pageLabel, pageOfNumber } from './page-numbers'
import { paginate } from './paginate'

const read = (document: Document) => paginate(document, buildDocumentFormat('velmorapro', document))
/**
 * Joined with nothing between, so that a paragraph cut in two for a lock still compares equal to
 * the whole one.
 */
const textOf = ({ order, paragraphs }: Document) => order.map((id) => paragraphs[id]!.content!.text).join('')

test('locked pages keep their first words and their numbers, whatever is written before them', () => {
  const script = sampleScript({ pages: 8, seed: 5 })
  const { ops } = lockPages(script, read(script))!
  const locked = applyOps({ document: script }, ops).document
  const before = read(locked)
  expect(textOf(locked)).toBe(textOf(script))
  expect(locked.order.filter((id) => locked.paragraphs[id]!.content!.text.startsWith(' '))).toEqual([])
  expect(before.lastPage).toBe(read(script).lastPage)
  expect(pageLockCounts(locked, before)).toEqual({ times: 1, locked: before.lastPage + 1, unlocked: 0 })

  const [first] = locked.order
  const long = Array.from({ length: 20 }, (_, index) => ({
    id: `n${index}`,
    kind: 'action',
    content: { text: 'New.' },
  }))
  const longer = applyOps({ document: locked }, [['insert-paragraphs-after', { after: first!, paragraphs: long }]])
  const after = read(longer.document)
  const second = locked.order.find((id) => locked.paragraphs[id]!.lockedPage === '2')!
  expect(after.paragraphs.get(second)!.page).toBe(before.paragraphs.get(second)!.page + 1)
  // The break in front of page 2 carries the number of the page that it ends, and suffix 0 is the
  // letter A, so that page is 1A.
  expect(after.paragraphs.get(second)!.pageBreaks?.[0]).toMatchObject({ pageNumber: { suffix: [0] } })

  const place = after.paragraphs.get(second)!.page
  expect([place - 1, place].map((page) => pageLabel(after, page))).toEqual(['1A', '2'])
  // 1A names only the number 1, so a search for 2 passes over it to the locked page; 99 is beyond
  // all labels and falls back to the last page.
  expect([1, 2, 99].map((number) => pageOfNumber(after, number))).toEqual([0, place, after.lastPage])

  // The page that came in between can be locked, too.
  expect(pageLockCounts(longer.document, after).unlocked).toBe(1)
  const again = lockPages(longer.document, after)!
  expect(pageLockCounts(applyOps(longer, again.ops).document, after).times).toBe(2)
  const free = applyOps({ document: locked }, unlockPagesOps(locked)).document
  expect([free.pageLock, Object.values(free.paragraphs).some(({ lockedPage }) => lockedPage)]).toEqual([
    undefined,
    false,
  ])
})

const change = (document: Document, ops: readonly ParagraphOp[]) => applyOps({ document }, ops).document
const lock = (document: Document) => change(document, lockPages(document, read(document))!.ops)

function labels(document: Document): string[] {
  const analysis = read(document)
  return analysis.pageStarts.map((_id, page) => pageLabel(analysis, page))
}

test.each([1, 2, 3, 4])('pages that are set free and locked again are those that they were (script %i)', (seed) => {
  const script = sampleScript({ pages: 6, seed })
  const locked = lock(script)
  const firstOf = (page: string) => locked.order.find((id) => locked.paragraphs[id]!.lockedPage === page)!

  const line = locked.paragraphs[firstOf('3')]!
  // The first paragraph of page 3 becomes two, which may push lines onto a 3A; that label is left
  // out before comparing.
  const cut = change(locked, [splitParagraphOp(mainOrder, line, Math.ceil(line.content!.text.length / 2))])
  const withoutLetters = labels(cut).filter((label) => label !== '3A')
  expect(withoutLetters).toEqual(labels(script))

  const id = firstOf('5')
  const next = cut.paragraphs[cut.order[cut.order.indexOf(id) + 1]!]
  const [item, stashing] = stashParagraphsOps({ document: cut }, { beatIds: [] }, { ids: [id] })
  const stashed = change(cut, [...handOver([cut.paragraphs[id]!], next, mainOrder), ...stashing])
  expect(labels(stashed)).toEqual(labels(cut))

  const free = change(stashed, unlockPagesOps(stashed))
  const back = change(free, unstashOps({ document: free }, free.paragraphs[item.id]!, mainOrder, item.previousId))
  // Unlocking clears the labels of all paragraphs, not just of those in the order, so the one that
  // was stashed brings no old label back with it.
  expect(lockPages(back, read(back))!.staleIds).toEqual([])
  const again = lock(back)
  expect([textOf(again), labels(again)]).toEqual([textOf(script), labels(script)])
  expect(pageLockCounts(again, read(again))).toEqual(pageLockCounts(locked, read(locked)))
})

test('whoever has a page that is gone finds its number on the next one, or on the last', () => {
  const locked = lock(sampleScript({ pages: 6, seed: 5 }))
  const paragraphs = Array.from({ length: 20 }, () => newParagraph('action', { content: { text: 'New.' } }))
  const longer = lock(change(locked, [['insert-paragraphs-after', { after: locked.order[0]!, paragraphs }]]))
  const all = labels(longer)
  expect(all.slice(0, 3)).toEqual(['1', '1A', '2'])
  const cut = (document: Document, page: string) => {
    const start = document.order.findIndex((id) => document.paragraphs[id]!.lockedPage === page)
    // Counted from the paragraph behind start, so the page ends before start + 1 + length; -1
    // means that no labelled paragraph follows and the page runs to the end.
    const length = document.order.slice(start + 1).findIndex((id) => document.paragraphs[id]!.lockedPage)
    const removed = document.order.slice(start, length < 0 ? undefined : start + 1 + length)
    const next = document.paragraphs[document.order[start + removed.length] ?? '']
    const gone = removed.map((id) => document.paragraphs[id]!)
    return change(document, [
      ...handOver(gone, next, mainOrder),
      ['remove-paragraphs-after', { orderPath: mainOrder, paragraphs: gone }],
    ])
  }
  const [before, last] = all.slice(-2) as [string, string]
  const shorter = ['1A', '4', last].reduce(cut, longer)
  // With 1A, 4 and the last page gone, 2 reads 1A-2, 5 reads 4-5, and the page before the last
  // bears both numbers. Locking again labels the paragraphs 2 and 5 alone, but pageLock.pages
  // still names the lost ones, so the same ranges come back.
  const left = ['1', '1A-2', '3', '4-5', ...all.slice(6, -2), `${before}-${last}`]
  expect([labels(shorter), labels(lock(shorter))]).toEqual([left, left])

  // What is written behind the last page is none of those that people have.
  const added = paragraphs.concat(paragraphs).map((own, index) => ({ ...own, id: `m${index}` }))
  const more = change(shorter, [['insert-paragraphs-after', { after: shorter.order.at(-1)!, paragraphs: added }]])
  // A new page counts on from the end of the range: behind 7-8 it would be 9.
  expect(labels(more).slice(0, left.length + 1)).toEqual([...left, String(Number(last) + 1)])
})

test('a text that goes over three pages keeps all of them from being locked', () => {
  const script = sampleScript({ pages: 2, seed: 1 })
  const long = { ...newParagraph('action'), content: { text: 'The tide is early. '.repeat(400) } }
  const longer = change(script, [['insert-paragraphs-after', { after: script.order[0], paragraphs: [long] }]])
  // The 7,600 characters cross more than one page end within a single paragraph, so lockPages
  // gives up before it makes any operation.
  expect(lockPages(longer, read(longer))).toBeUndefined()
})

test('a page that says to be a later one than any has keeps nobody waiting', () => {
  const script = sampleScript({ pages: 2, seed: 1 })
  const [first = ''] = script.order
  const paragraphs = { ...script.paragraphs, [first]: { ...script.paragraphs[first]!, lockedPage: '99999999999' } }
  // This lock lists no pages, so the list is made from the labels; those above 10,000 are skipped
  // there, or it would run to billions of entries. The page behind still counts one up.
  expect(labels({ ...script, paragraphs, pageLock: { lockCount: 1 } })[1]).toBe('100000000000')
})
