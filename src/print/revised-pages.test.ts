/*
 * Checks that a script kept up to date by swapping in only its revised pages equals the new script
 * printed whole. Both long tests lock the pages or settle the script, print it once as the binder,
 * then in each round edit the document, print its revised pages and the full script, and compare.
 * A version must join `issued` before a later one is compared with it, because the last entry
 * serves as the base for changes. Two short tests cover single cases: a comparison against an
 * outdated layout, and a page that changes only in its continued marks.
 */
import { expect, test } from 'vitest'
import { pick, seededChoices } from '#domain/choices'
import { clearRevisedMarksOps } from '#domain/compare'
import {
  assignSceneNumbers,
  buildDocumentFormat,
  type Document,
  formatSceneNumber,
  mainOrder,
  newParagraph,
  type Paragraph,
  paragraphsOfOrder,
} from '#domain/document'
import { sampleScript } from '#domain/document/sample-script'
import { omitSceneOps, stashParagraphsOps, unstashOps } from '#domain/edits'
import { isAsIssued, issuedPages, lockPages, paginate } from '#domain/layout'
import { applyOps, handOver, type ParagraphOp } from '#domain/operations'
import { pagesToPrint } from './render-pdf'
import type { PdfRequest, Revision } from './request'
import { anyEdit, Binder, type Edit, fromElsewhere, markByHand, type Page, settle } from './testing/revisions'

/**
 * One format, built from an empty document, serves both the layouts made here and the printing, so
 * line breaks found by `analysisOf` can be compared with printed lines.
 */
const format = buildDocumentFormat('velmorapro', { order: [], paragraphs: {} } as unknown as Document)
const change = (document: Document, ops: readonly ParagraphOp[]) => applyOps({ document }, ops).document
const analysisOf = (document: Document) => paginate(document, format)

/** Scenes that have none get their numbers, which they keep from then on. */
function numbered(document: Document): Document {
  const scenes = paragraphsOfOrder({ document }).filter(({ kind }) => kind === 'scene')
  return change(
    document,
    Object.entries(assignSceneNumbers(scenes)).map(([id, sceneNumber]) => [
      'set-fields',
      { id, old: {}, new: { sceneNumber } },
    ]),
  )
}

/**
 * Takes the paragraph at `index` and what follows, up to the next heading. With headings at 0, 4
 * and 9, index 4 gives paragraphs 4 to 8. The search starts behind `index`, as otherwise the
 * scene's own heading would end it at once.
 */
const sceneFrom = (document: Document, index: number): Paragraph[] => {
  const script = paragraphsOfOrder({ document })
  const next = script.findIndex(({ kind }, at) => at > index && kind === 'scene')
  // The last scene has no heading after it, and -1 as the end of the slice would drop its final
  // paragraph.
  return script.slice(index, next < 0 ? undefined : next)
}

/** The first paragraph of a locked page. */
const startOf = (document: Document, page: string) =>
  document.order.findIndex((id) => document.paragraphs[id]!.lockedPage === page)

/**
 * Looks strictly behind `index`, so a page that opens with a heading yields the scene after that
 * one. Without a further scene the result is -1.
 */
const sceneAfter = (document: Document, index: number) =>
  document.order.findIndex((id, at) => at > index && document.paragraphs[id]!.kind === 'scene')

/**
 * Expects a run of neighbouring paragraphs that isn't empty, since the one that takes over from
 * them is found behind the last. The handover comes before the removal, while they are still in
 * the document.
 */
function cut(document: Document, paragraphs: readonly Paragraph[]): Document {
  const next = document.order[document.order.indexOf(paragraphs.at(-1)!.id) + 1]
  return change(document, [
    ...handOver(paragraphs, document.paragraphs[next!], mainOrder),
    ['remove-paragraphs-after', { orderPath: mainOrder, paragraphs }],
  ])
}

/** The scene goes behind the next one, by way of the stash. */
function moveOn(document: Document, index: number): Document {
  // Needs another scene behind this one: its first paragraph takes over from the moved scene, and
  // its last is where the scene is put back. Ids stay the same throughout, so the one found here
  // still holds after stashing.
  const scene = sceneFrom(document, index)
  const behind = sceneFrom(document, index + scene.length)
  const [item, stashing] = stashParagraphsOps({ document }, { beatIds: [] }, { ids: scene.map(({ id }) => id) })
  const stashed = change(document, [...handOver(scene, behind[0], mainOrder), ...stashing])
  return change(stashed, unstashOps({ document: stashed }, stashed.paragraphs[item.id]!, mainOrder, behind.at(-1)!.id))
}

const rewrite = (document: Document, index: number): Document => {
  const { id, content } = document.paragraphs[document.order[index]!]!
  return change(document, [['change-content', { id, textOps: [{ pos: content!.text.length, insert: ' Twice.' }] }]])
}

/**
 * Applied in this order, each to the outcome of the one before, with pages found by their locked
 * numbers and not by position. Every colour needs an entry of the same name in `changedLines`.
 */
const edits: [color: string, edit: (document: Document) => Document][] = [
  [
    'blue',
    (document) => {
      const heading = newParagraph('scene', { content: { text: 'INT. NEW ROOM - DAY' } })
      const action = newParagraph('action', { content: { text: 'Somebody waits for the tide.' } })
      const after = document.order[startOf(document, '3') - 1]!
      // The index is counted before the insertion, which puts two paragraphs in front of it. If
      // page 6 began at 60, index 63 now holds what was paragraph 61, the second of that page.
      return rewrite(
        change(document, [['insert-paragraphs-after', { after, paragraphs: [heading, action] }]]),
        startOf(document, '6') + 3,
      )
    },
  ],
  ['pink', (document) => moveOn(document, sceneAfter(document, startOf(document, '4')))],
  [
    'yellow',
    (document) => {
      // Everything from the start of page 7 up to, but without, the start of page 8 goes, so page
      // 8 has to show the gap.
      const [from, to] = ['7', '8'].map((page) => startOf(document, page))
      return cut(document, paragraphsOfOrder({ document }).slice(from, to))
    },
  ],
  [
    'green',
    (document) => {
      const heading = document.order[sceneAfter(document, startOf(document, '9'))]!
      return change(document, omitSceneOps({ document }, heading, { itemId: 'item', placeholderId: 'omitted' })!)
    },
  ],
  [
    'goldenrod',
    (document) => {
      // Cuts from the last paragraph that begins a locked page to the end of the script. Nothing
      // follows that could take over, hence no handover.
      const last = document.order.findLastIndex((id) => document.paragraphs[id]!.lockedPage)
      return change(document, [
        ['remove-paragraphs-after', { orderPath: mainOrder, paragraphs: paragraphsOfOrder({ document }).slice(last) }],
      ])
    },
  ],
]

/** What stands on a line whatever its format, without the numbers beside it. */
const plain = (line: string) =>
  line
    .replace(/ \(CONT'D\)$/, '')
    .trim()
    .toUpperCase()

const linesOf = (document: Document, paragraphs: readonly Paragraph[]) => {
  const analysis = analysisOf(document)
  return paragraphs.flatMap(({ id }) => analysis.paragraphs.get(id)!.lines.map(plain))
}

/** Lines that must have a star together, of which one group is enough, and how many more may stand beside a gap. */
const changedLines: Record<string, (before: Document, document: Document) => [groups: string[][], gaps: number]> = {
  blue: () => [[['INT. NEW ROOM - DAY', 'SOMEBODY WAITS FOR THE TIDE.']], 1],
  // Either of two scenes that changed places can be the one that moved.
  pink: (before, document) => {
    const first = sceneAfter(before, startOf(before, '4'))
    const scene = sceneFrom(before, first)
    return [[scene, sceneFrom(before, first + scene.length)].map((own) => linesOf(document, own)), 2]
  },
  // The removed text can't carry a star, so the first line behind the gap is expected to have it.
  yellow: (_before, document) => [
    [linesOf(document, [document.paragraphs[document.order[startOf(document, '8')]!]!]).slice(0, 1)],
    1,
  ],
  green: () => [[['OMITTED']], 1],
  // Here nothing stands behind the gap, so the star belongs on the last line that is left.
  goldenrod: (_before, document) => [[linesOf(document, [document.paragraphs[document.order.at(-1)!]!]).slice(-1)], 0],
}

interface Printed {
  /**
   * The page number as the header prints it, with its full stop, such as "12." or "7-8.".
   */
  label: string
  texts: string[]
}

test('a page is compared while it waits for its layout', () => {
  const document = sampleScript({ pages: 3 })
  const later = newParagraph('action', { content: { text: 'New.' } })
  const { id } = document.paragraphs[document.order[3]!]!
  // The layout stays that of the old document, so it lists a paragraph that is gone, lacks a new
  // one, and has lines for one that is now empty. The comparison must cope with all three and
  // report a difference.
  const newer = change(document, [
    ['insert-paragraphs-after', { after: id, paragraphs: [later] }],
    ['remove-paragraphs-after', { orderPath: mainOrder, paragraphs: [document.paragraphs[document.order[0]!]!] }],
    ['change-content', { id, textOps: [{ pos: 0, delete: document.paragraphs[id]!.content!.text }] }],
  ])
  const analysis = analysisOf(document)
  const issued = issuedPages([{ id: 'white', document, format }])['1']
  const asIssued = [document, newer].map((version) => isAsIssued({ document: version, analysis, format }, 0, issued))
  expect(asIssued).toEqual([true, false])
})

test('a page that only loses what said that its scene goes on has a star there, and goes out', () => {
  const written = sampleScript({ pages: 5 })
  const white = change(written, lockPages(written, analysisOf(written))!.ops)
  const [start, before] = [startOf(white, '3'), startOf(white, '3') - 1].map((index) => white.order[index]!)
  const heading = newParagraph('scene', { content: { text: 'INT. NEW ROOM - DAY' }, lockedPage: '3' })
  // The lock passes from the old first paragraph to the new heading, so page 2 keeps its text.
  // Only its scene no longer goes on, which shows just where continued marks are printed.
  const blue = change(white, [
    ['set-fields', { id: start!, old: { lockedPage: '3' }, new: { lockedPage: undefined } }],
    ['insert-paragraphs-after', { after: before!, paragraphs: [heading] }],
  ])
  const pages = (continuedMarks: boolean) =>
    pagesToPrint(
      {
        document: blue,
        baseDocument: white,
        edition: 'velmorapro',
        script: { id: '', title: '' },
        settings: { page: { continuedMarks } },
        now: 0,
        options: { area: 'revisions', showStars: true, star: '*' },
      },
      format,
    ).map(({ sheet, number }) => [
      formatSceneNumber(number),
      sheet.texts.filter(({ runs }) => runs[0]?.text === '*').length,
    ])
  expect(pages(false)[0]![0]).toBe('3')
  expect(pages(true)[0]).toEqual(['2', 1])
})

test.each([1, 2, 3, 4, 5, 6])('revised pages laid into the script before give the new one (script %i)', (seed) => {
  const written = numbered(sampleScript({ pages: 12, seed }))
  const white = change(written, lockPages(written, analysisOf(written))!.ops)
  const header = { left: { text: '{{ collated-revision-with-date }}' }, right: { text: '{{ pg }}' } }
  // Options are merged after `more` is spread, as otherwise a caller's options would replace the
  // whole object and lose the scene numbers.
  const requestFor = (document: Document, more: Partial<PdfRequest>): PdfRequest => ({
    document,
    edition: 'velmorapro',
    script: { id: '', title: '' },
    settings: { page: { firstPageSkip: 0, header } },
    now: Date.UTC(2026, 8, 1),
    timeZone: 'UTC',
    ...more,
    options: { sceneNumbers: true, ...more.options },
  })
  const print = (document: Document, more: Partial<PdfRequest>): Printed[] =>
    pagesToPrint(requestFor(document, more), format).map(({ sheet }) => {
      const texts = sheet.texts.map(({ runs }) => runs.map(({ text }) => text).join(''))
      // The closing full stop tells the page number from scene numbers, which are printed without
      // one.
      return { label: texts.find((text) => /^[\d-]+[A-Za]*\.$/.test(text))!, texts }
    })

  // Gives the page number and then whatever shares a row with a star, matched by equal height on
  // the sheet. A star on an empty row adds no text.
  const starred = (document: Document, more: Partial<PdfRequest>) =>
    pagesToPrint(
      requestFor(document, { ...more, options: { area: 'revisions', showStars: true, star: '*' } }),
      format,
    ).map(({ sheet, number }) => {
      const stars = sheet.texts.filter(({ runs }) => runs.some(({ text }) => text === '*')).map(({ y }) => y)
      const lines = sheet.texts.filter(({ y, runs }) => stars.includes(y) && runs.every(({ text }) => text !== '*'))
      return [formatSceneNumber(number), ...lines.map(({ runs }) => runs.map(({ text }) => text).join(''))]
    })
  // Locking pages is no change in itself, so no page goes out.
  expect(starred(white, { baseDocument: written })).toEqual([])

  let binder = print(white, {})
  expect(binder).toEqual(print(written, {}))
  let before = white
  const issued: (Revision & { document: Document })[] = [{ color: 'white', document: white }]
  edits.forEach(([color, edit], index) => {
    const document = numbered(edit(before))
    const revision = { color, date: Date.UTC(2026, 4, 1 + index) }
    // `issued` is passed as it is, not copied, so the new version may be added only after the
    // printing below.
    const past = { baseDocument: issued.at(-1)!.document, issued, revision }
    const revised = print(document, { ...past, options: { area: 'revisions' } })
    const first = (label: string) => Number.parseInt(label, 10)
    const replaces = (label: string) =>
      revised.some((page) => {
        // "7-8." stands for a range and replaces "7.", "7A." and "8.", while a plain "7." has
        // equal ends and replaces only its own label.
        const [from = '', to = from] = page.label.slice(0, -1).split('-')
        return page.label === label || (from !== to && first(label) >= first(from) && first(label) <= first(to))
      })
    const full = print(document, past)
    const stars = starred(document, past)
    // Only a page that holds what no longer fits on the one before may say nothing new.
    expect(stars.filter(([label = '', ...texts]) => texts.length === 0 && !/[A-Z]$/.test(label))).toEqual([])
    const lines = stars.flatMap(([, ...texts]) => texts.map(plain).filter((text) => !/^\d+[A-Z]*$/.test(text)))
    const [groups, gaps] = changedLines[color]!(before, document)
    const found = groups.find((group) => lines.join('\n').includes(group.join('\n')))
    // Colour, lines and groups stand on both sides only so that a failure shows them. Without a
    // matching group the last entry is undefined and the test fails.
    expect([color, lines, groups, found && lines.length - found.length <= gaps]).toEqual([color, lines, groups, true])
    // A label that the full script lacks sorts to the front with -1, so a page that should have
    // been replaced makes the comparison fail.
    binder = [...binder.filter(({ label }) => !replaces(label)), ...revised].sort(
      (a, b) => full.findIndex(({ label }) => label === a.label) - full.findIndex(({ label }) => label === b.label),
    )
    expect([color, binder]).toEqual([color, full])
    expect(full.filter(({ label }, at) => full.findIndex((page) => page.label === label) !== at)).toEqual([])
    issued.push({ ...revision, document })
    // The sheet on the screen finds the same revisions without printing anything.
    const pages = issuedPages(
      issued.map((own) => ({ id: own.color!, document: own.document, format })),
      {
        sceneNumbers: true,
      },
    )
    const named = full.map(({ texts }) => /^(\w+) Rev\./.exec(texts.find((text) => text.includes(' Rev.')) ?? '')?.[1])
    expect(full.map(({ label }) => pages[label.slice(0, -1)]!.versionId)).toEqual(
      named.map((name) => name?.toLowerCase()),
    )
    before = document
  })
})

const colors = ['blue', 'pink', 'yellow', 'green', 'goldenrod', 'buff']

/** `SEED=7 CASES=1 npx vitest run …` repeats one case. */
const { SEED = '1', CASES = '12' } = process.env
/**
 * `SEED=7 CASES=3` gives the seeds 7, 8 and 9.
 */
const seeds = Array.from({ length: Number(CASES) }, (_, index) => Number(SEED) + index)

test.each(seeds)('so they do whatever happens to a short script, where pages come and go (seed %i)', (seed) => {
  const choose = seededChoices(seed)
  let document = sampleScript({ pages: 8, seed })
  const header = { left: { text: '{{ collated-revision }}' }, right: { text: 'page {{ pg }}' } }
  const issued: (Revision & { document: Document })[] = []
  // Reads `document` and `issued` as they are at the time of the call. For the first script
  // nothing is issued, so it has no base.
  const print = (color: string, area: 'full' | 'revisions', showStars = false): Page[] =>
    pagesToPrint(
      {
        document,
        baseDocument: issued.at(-1)?.document,
        issued,
        revision: { color },
        edition: 'velmorapro',
        script: { id: '', title: '' },
        settings: { page: { firstPageSkip: 0, header } },
        now: 0,
        options: { sceneNumbers: true, area, showStars, star: '*' },
      },
      format,
    ).map(({ sheet }) => {
      const text = sheet.texts.map(({ runs }) => runs.map((run) => run.text).join('')).join('\n')
      return { label: /page (\S+)\./.exec(text)![1]!, text }
    })
  const edit = (...edits: Edit[]) => {
    for (const each of edits) document = change(document, each(document, choose))
  }
  edit(settle)
  const binder = new Binder(print('white', 'full'))
  let known = new Set(print('white', 'full').map(({ label }) => label))
  for (const [index, color] of colors.entries()) {
    // Records the version printed in the round before under its own colour: white at index 0, blue
    // at index 1. This must precede the edits, which are then compared with it.
    issued.push({ color: colors[index - 1] ?? 'white', document })
    // What was marked by hand has gone out.
    document = change(document, clearRevisedMarksOps(document))
    // `pick` draws its choice before the first of these edits runs, since arguments are evaluated
    // first. Changing the order of draws changes what a seed stands for.
    edit(anyEdit, anyEdit, anyEdit, pick(choose, [markByHand, fromElsewhere, anyEdit]), anyEdit, settle)
    const [revised, script] = [print(color, 'revisions'), print(color, 'full')]
    expect([color, binder.lay(revised, script)]).toEqual([color, script])
    expect(new Set(script.map(({ label }) => label)).size).toBe(script.length)
    // Only a page that holds what no longer fits on the one before may say nothing new.
    const starless = print(color, 'revisions', true).filter(({ text }) => !text.includes('*'))
    // Pages whose number was already in the script before must show a star. For a range the last
    // number counts: "7-8" is looked up as "8".
    expect([color, starless.filter(({ label }) => known.has(label.split('-').at(-1)!))]).toEqual([color, []])
    known = new Set(script.map(({ label }) => label))
  }
})
