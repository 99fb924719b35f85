/*
 * Runs exports against a test server and reads the PDFs back, to hold revised pages against the
 * full script. The first test edits a long script through six colours and lays each set of revised
 * pages into a binder, which must then equal a fresh full print. The second counts stars page by
 * page. Both depend on the order of edits, snapshots and prints, since each snapshot moves what
 * counts as changed.
 */
import { expect, test } from 'vitest'
import { seededChoices } from '#domain/choices'
import { sampleScript } from '#domain/document/sample-script'
import { defaultRevisionOrder } from '#domain/history'
import { readPdf } from '#print/testing/read-pdf'
import {
  anyEdit,
  Binder,
  type Edit,
  fromElsewhere,
  markByHand,
  type Page,
  settle,
  type,
} from '#print/testing/revisions'
import type { CreateScriptAnswer, Draft, ExportAnswer, ExportRequest, Topic } from '#protocol'
import { testServer } from '../testing/server'

/** `SEED=7 CASES=1 npx vitest run …` repeats one case. */
const { SEED = '1', CASES = '1' } = process.env
/**
 * With SEED=7 and CASES=3 the seeds are 7, 8 and 9. Script and choices both come from the seed, so
 * a failing case can be run again.
 */
const seeds = Array.from({ length: Number(CASES) }, (_, index) => Number(SEED) + index)

const server = testServer()

test.each(seeds)(
  'whoever lays the revised pages of six colours into a script has the new one (seed %i)',
  async (seed) => {
    const choose = seededChoices(seed)
    const mara = await server.signUp('mara@example.com')
    const document = sampleScript({ pages: 40, seed })
    const asked = { edition: 'velmorapro', meta: { title: 'Slack Water' }, document }
    const { draftId, scriptId } = await mara.post<CreateScriptAnswer>('/scripts', asked)
    const topic: Topic = ['drafts', draftId]
    await mara.connect()
    // Every page has to print its number, as print reads the label from it. Naming the collated
    // revision also makes the export carry the documents of past revisions.
    const header = { left: { text: '{{ collated-revision }}' }, right: { text: 'page {{ pg }}' } }
    await mara.request('update-draft-settings', { draftId, changes: [[['page'], { firstPageSkip: 0, header }]] })
    await mara.request('update-script', {
      scriptId,
      changes: [[['settings', 'revisionOrder'], defaultRevisionOrder()]],
    })

    const open = () => mara.query<Draft>('drafts', draftId)
    // Given an older draft, the edit is made on that document and sent with its versionId, so the
    // server has to bring it in behind later changes.
    const change = async (edit: Edit, known?: Draft) => {
      const { document, versionId } = known ?? (await open())
      const ops = edit(document, choose)
      if (ops.length > 0) await mara.send('apply-ops', { topic, ops, baseId: versionId })
    }
    const file = (description: string, revisionColor?: string) =>
      mara.request('save-snapshot', { draftId, description, revisionColor, markChanges: true })
    const print = async (area: ExportRequest['area']): Promise<Page[]> => {
      const look = { exportKind: 'document', format: 'pdf', name: '', edition: 'velmorapro', sceneNumbers: true }
      const { url } = await mara.post<ExportAnswer>(`/drafts/${draftId}/export`, { ...look, area })
      const pages = await readPdf(new Uint8Array(await (await fetch(url)).arrayBuffer()))
      return pages.map(({ text }) => ({ label: /page (\S+)\./.exec(text)![1]!, text }))
    }

    await change(settle)
    await file('White', 'white')
    const binder = new Binder(await print('full'))
    // Each of these happens between the edits of its colour. Goldenrod and buff have none and go
    // through plain edits only.
    const between: Record<string, (before: Draft) => Promise<unknown>> = {
      blue: () => file('Nothing but a snapshot'),
      // It was written before all else in this colour, where the line was down.
      pink: (before) => change(type, before),
      yellow: async () => {
        await change(markByHand)
        await file('Marks begin here')
      },
      green: () => change(fromElsewhere),
    }
    for (const color of ['blue', 'pink', 'yellow', 'green', 'goldenrod', 'buff']) {
      // Taken before the four edits, so that pink has a version to write from that is behind by
      // then.
      const before = await open()
      for (let count = 0; count < 4; count++) await change(anyEdit)
      await between[color]?.(before)
      await change(anyEdit)
      await change(settle)
      // Both are printed before the colour is filed, so the revised pages are those of the
      // revision in work. Filing afterwards makes it the base of the next round.
      const [revised, script] = [await print('revisions'), await print('full')]
      // The colour stands in the comparison only so that a failure tells which round broke.
      expect([color, binder.lay(revised, script)]).toEqual([color, script])
      await file(color, color)
    }
  },
)

test('wherever marks begin on the screen, the whole script has the stars that its revised pages have', async () => {
  const mara = await server.signUp('mara@example.com')
  const document = sampleScript({ pages: 3 })
  const { draftId } = await mara.post<CreateScriptAnswer>('/scripts', { edition: 'velmorapro', document })
  await mara.connect()
  const starsIn = async (area: ExportRequest['area']) => {
    const marks = { showStars: true, star: '*', colorMode: 'none' }
    const asked = { exportKind: 'document', format: 'pdf', name: '', edition: 'velmorapro', area, ...marks }
    const { url } = await mara.post<ExportAnswer>(`/drafts/${draftId}/export`, asked)
    const pages = await readPdf(new Uint8Array(await (await fetch(url)).arrayBuffer()))
    // Splitting at the star gives one piece more than there are stars: 'a*b*c' makes three pieces,
    // so two.
    return pages.map(({ text }) => text.split('*').length - 1)
  }
  const write = async (id: string) => {
    const { versionId: baseId } = await mara.query<Draft>('drafts', draftId)
    const ops = [['change-content', { id, textOps: [{ pos: 0, insert: 'Now ' }] }]] as const
    await mara.send('apply-ops', { topic: ['drafts', draftId], ops, baseId })
  }
  const file = (revisionColor?: string) =>
    mara.request('save-snapshot', { draftId, description: '', revisionColor, markChanges: true })
  // White is the last finished revision. The snapshot after the first edit has no colour but moves
  // the beginning of marks, which must not hide that edit in print.
  await file('white')
  await write(document.order[1]!)
  await file()
  await write(document.order.at(-1)!)
  // The edits are on the first and last of three pages. The full script shows a star on each and
  // none between; the revised pages leave the middle one out.
  expect([await starsIn('full'), await starsIn('revisions')]).toEqual([
    [1, 0, 1],
    [1, 1],
  ])
})
