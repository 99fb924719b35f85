import { expect, test } from 'vitest'
import { buildDocumentFormat, type Document } from '#domain/document'
import { sampleScript } from '#domain/document/sample-script'
import { applyOps } from '#domain/operations'
import { lockPages, pageLockCounts, unlockPagesOps } from './page-locks'
import { pageLabel, pageOfNumber } from './page-numbers'
import { paginate } from './paginate'

const read = (document: Document) => paginate(document, buildDocumentFormat('velmorapro', document))
const textOf = ({ order, paragraphs }: Document) => order.map((id) => paragraphs[id]!.content!.text).join('')

test('locked pages keep their first words and their numbers, whatever is written before them', () => {
  const script = sampleScript({ pages: 8, seed: 5 })
  const { ops } = lockPages(script, read(script))!
  const locked = applyOps({ document: script }, ops).document
  const before = read(locked)
  expect(textOf(locked)).toBe(textOf(script))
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
  expect(after.paragraphs.get(second)!.pageBreaks?.[0]).toMatchObject({ pageNumber: { suffix: [0] } })

  const place = after.paragraphs.get(second)!.page
  expect([place - 1, place].map((page) => pageLabel(after, page))).toEqual(['1A', '2'])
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
