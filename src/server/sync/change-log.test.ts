import { mkdtempSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { newId } from '#domain/ids'
import { applyOps } from '#domain/operations'
import type { Draft, Topic, Version } from '#protocol'
import { startServer } from '../main'
import { openStore } from '../store/opening'
import type { Store } from '../store/store'
import { TestClient } from '../testing/client'
import { changesBetween, packChanges } from './change-log'

const everything = Number.MAX_SAFE_INTEGER

test('old changes are packed, and a window that was away since any of them comes back as if they were not', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'velmora-log-'))
  let running = await startServer({ dataFolder })
  let mara = await new TestClient(running.url).signUp('mara@example.com')
  const { draftId } = await mara.newScript()
  const topic: Topic = ['drafts', draftId]
  await mara.connect()
  const { document, versionId } = await mara.query<Draft>('drafts', draftId)
  const id = document.order[0]!
  const letters = 'The tide waits for nobody. '.repeat(40)
  const messages: { id: string; baseId: Version }[] = []
  let baseId = versionId
  const message = ({ id: messageId, baseId: base }: (typeof messages)[0], pos: number) => {
    const typed = ['change-content', { id, textOps: [{ pos, insert: letters[pos]! }] }] as const
    return { id: messageId, topic, baseId: base, ops: [[typed]] }
  }
  for (const pos of letters.split('').keys()) {
    messages.push({ id: newId(), baseId })
    ;({ newBaseId: baseId } = await mara.send('ops-message', message(messages[pos]!, pos)))
  }
  await running.close()

  const store = openStore(dataFolder)
  const read = (from: Store) =>
    [0, versionId, messages[123]!.baseId, messages[700]!.baseId, baseId].map((after) => [
      changesBetween(from, draftId, after, everything),
      changesBetween(from, draftId, after, messages[800]!.baseId),
    ])
  const before = read(store)
  const size = () => {
    while (store.shrink());
    store.emptyLog()
    return statSync(store.file).size
  }
  const unpacked = size()
  while (await packChanges(store, draftId, everything));
  expect(read(store)).toEqual(before)
  expect((unpacked - size()) / letters.length).toBeGreaterThan(300)
  await store.close()

  running = await startServer({ dataFolder })
  mara = await new TestClient(running.url).logIn('mara@example.com')
  await mara.connect()
  const textAfter = async (pos: number, again?: true) => {
    const here = { document: structuredClone(document) }
    here.document.paragraphs[id]!.content = { text: letters.slice(0, pos) }
    const { ops } = again
      ? await mara.send('ops-message', message(messages[pos]!, pos))
      : await mara.send('resume-topic', { topic, baseId: messages[pos]!.baseId })
    const own = again ? message(messages[pos]!, pos).ops.flat() : []
    return applyOps(here, [...own, ...ops.flat()]).document!.paragraphs[id]!.content!.text
  }
  for (const pos of [1, 499, 500, 1040]) {
    expect(await textAfter(pos)).toBe(letters)
    expect(await textAfter(pos, true)).toBe(letters)
  }
  expect((await mara.query<Draft>('drafts', draftId)).document.paragraphs[id]!.content!.text).toBe(letters)
  await running.close()
  rmSync(dataFolder, { recursive: true })
})
