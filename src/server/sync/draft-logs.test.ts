/*
 * Plays random edits through `acceptChange` and, side by side, through the domain's `acceptOps`,
 * and compares the two after each step and at the end. A second test makes a log outgrow what
 * stays in memory and asks for the later changes from each version it ever had. Both share one
 * store in a temporary folder, one `DraftLogs` and one account, while each script they create has
 * a draft of its own. All the edits run inside `store.atomically`, so many small writes make one
 * transaction per test.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { pick, seededChoices } from '#domain/choices'
import { type DocumentState, newDocument, newParagraph } from '#domain/document'
import { newId } from '#domain/ids'
import { applyOps, type Batches } from '#domain/operations'
import { freshNames, randomDocument, randomEdits } from '#domain/operations/simulation/random-edits'
import { acceptOps } from '#domain/operations/simulation/server'
import { createAccount } from '../accounts/accounts'
import { createScript } from '../scripts/scripts'
import { openStore } from '../store/opening'
import { acceptChange } from './accept'
import { DraftLogs } from './draft-logs'

const folder = mkdtempSync(join(tmpdir(), 'velmora-logs-'))
const store = openStore(folder)
const drafts = new DraftLogs(store)
const account = createAccount(store, 'a@example.com', '')

// The store is closed before its folder goes, since its file lies in there.
afterAll(async () => {
  await store.close()
  rmSync(folder, { recursive: true })
})

test('every change is what the domain makes of it, in memory and when it is read again', () => {
  const play = (seed: number) => {
    const choose = seededChoices(seed)
    let model = randomDocument({ choose, names: freshNames('A') })
    const { draftId } = createScript({ store, drafts, edition: 'velmorapro' }, account, {
      edition: 'velmorapro',
      meta: {},
      document: model,
    })
    const log: { version: number; ops: Batches }[] = []
    const start = { state: { document: model } as DocumentState, baseId: drafts.version(draftId) }
    // All three begin on the same document and version. Only the one that is picked moves on, so
    // the others fall behind and later write on an old base.
    const writers = ['B', 'C', 'D'].map((name) => ({ ...start, hand: { choose, names: freshNames(name) } }))
    for (let step = 0; step < 20; step++) {
      const writer = pick(choose, writers)
      const ops = randomEdits(writer.state, writer.hand, 1 + choose(3))
      // What this writer has not seen yet. Versions are handed out by the store on insert, so they
      // are compared and not counted.
      const since = log.filter(({ version }) => version > writer.baseId).flatMap((change) => change.ops)
      const expected = acceptOps(model, since, [ops])
      const { baseId } = writer
      const { change, others } = acceptChange(drafts, draftId, {
        messageId: newId(),
        accountId: account.id,
        baseId,
        ops: [ops],
      })
      expect({ own: change.ops, others }).toEqual({ own: expected.own, others: expected.others })
      model = expected.document
      log.push(change)
      // The writer had its own edit before it heard of the others, so `ops` comes first and
      // `others`, which are made to follow it, after.
      writer.state = [ops, ...others].reduce(applyOps, writer.state)
      writer.baseId = change.version
    }
    expect(drafts.document(draftId)).toEqual(model)
    // New logs hold no heads, so this document is built from the stored one and the changes
    // written after it.
    expect(new DraftLogs(store).document(draftId)).toEqual(model)
  }

  store.atomically(() => {
    for (let seed = 1; seed <= 200; seed++) {
      try {
        play(seed)
      } catch (cause) {
        // The edits follow from the seed, so its number is enough to play the failing run again.
        throw new Error(`Seed ${seed}`, { cause })
      }
    }
  })
})

test('whoever comes back gets each later change once, however long the log has become', () => {
  const document = newDocument('velmorapro', [newParagraph('action', { withId: 'line' })])
  const made = { edition: 'velmorapro', meta: {}, document } as const
  const typed: Batches = [[['change-content', { id: 'line', textOps: [{ pos: 0, insert: 'x' }] }]]]
  store.atomically(() => {
    const { draftId } = createScript({ store, drafts, edition: 'velmorapro' }, account, made)
    const versions = [drafts.version(draftId)]
    // At 1000 changes in memory the log is cut to the latest 500, so 1100 go past one cut and the
    // earliest bases must be answered from the store.
    for (let change = 0; change < 1100; change++)
      versions.push(drafts.append(draftId, newId(), account.id, typed).version)
    const missed = versions.map((base) => drafts.changesAfter(draftId, base)?.map(({ version }) => version))
    // With 1101 versions the first one misses 1100 changes and the last one none; a base that was
    // not known would give undefined here.
    expect(missed.map((later) => later?.length)).toEqual(versions.map((_, index) => versions.length - 1 - index))
  })
})
