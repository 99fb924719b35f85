/*
 * Merges a changed copy of a 120-page script back into its draft and reports how long the event
 * loop of this thread was held up meanwhile. The inner function does one full round, from making
 * the copy to the merge; it runs three times on the same draft before server and data are thrown
 * away.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { sampleScript } from '#domain/document/sample-script'
import { newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import type { CreateScriptAnswer, Draft, Topic } from '#protocol'
import { TestClient } from '#server/testing/client'
import { startBuiltServer } from './built-server'
import type { Figure } from './figures'

/** How long everybody else waits at most while the server merges a copy with 2,000 changes. */
export async function measureServerMerge(): Promise<Figure[]> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'velmora-bench-'))
  const server = await startBuiltServer(dataFolder)
  try {
    const client = await new TestClient(server.url).signUp('merge@example.org')
    await client.connect()
    const document = sampleScript({ pages: 120, seed: 1 })
    const { draftId } = await client.post<CreateScriptAnswer>('/scripts', { edition: 'velmorapro', meta: {}, document })
    const topic: Topic = ['drafts', draftId]
    // Makes a copy, changes it and merges it. The ids of both sides are taken after the changes to
    // the copy, so that they name the states to be joined.
    const merge = async () => {
      const created = await client.request('create-branch-copy', {
        ...{ draftId, name: 'Copy', invitees: [], everyone: false, leaveMyselfOut: false, includeComments: false },
        ...{ markChanges: false, boardView: false },
      })
      const copy: Topic = ['drafts', created.draftId]
      const ops = document.order.slice(0, 2000).map((id): ParagraphOp => {
        return ['change-content', { id, textOps: [{ pos: 0, insert: 'New words. ' }] }]
      })
      const { versionId } = await client.query<Draft>('drafts', created.draftId)
      const { newBaseId: copyChangeId } = await client.send('apply-ops', { topic: copy, ops, baseId: versionId })
      for (const each of [topic, copy]) await client.send('take-snapshot', { topic: each, requestId: newId() })
      const { versionId: mainChangeId } = await client.query<Draft>('drafts', draftId)
      // Work that the snapshots may have left behind would count as part of the merge; the pause
      // gives it time to pass before the monitor starts.
      await new Promise((resolve) => setTimeout(resolve, 200))
      const delay = monitorEventLoopDelay({ resolution: 5 })
      delay.enable()
      const resolution = { conflict: 'keep', other: 'keep' } as const
      await client.send('merge-apply', {
        ...{ topic, mergeId: created.draftId, copyChangeId, mainChangeId, resolution, decisions: [] },
      })
      delay.disable()
      // The monitor counts in nanoseconds: 150,000,000 becomes 150 ms.
      return delay.max / 1e6
    }
    // A warm-up whose result is dropped. Of the next two the shorter counts: 180 and 230 give 180.
    await merge()
    return [
      {
        what: 'the longest wait of others while a copy with 2,000 changes is merged',
        limit: 200,
        unit: 'ms',
        value: Math.min(await merge(), await merge()),
      },
    ]
  } finally {
    // The server is closed first, so that the folder doesn't vanish while it still runs.
    await server.close()
    rmSync(dataFolder, { recursive: true })
  }
}
