/*
 * Starts a real server that has room for two and a half pictures and drives it as a client would:
 * uploads, a pasted picture, a deletion, then a crash report. The steps build on each other, since
 * each one relies on what the earlier ones have left in the data folder.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { newParagraph } from '#domain/document'
import type { UploadRoomUse } from '#protocol'
import { startServer } from '../main'
import { TestClient } from '../testing/client'
import { refusal } from '../testing/server'

const dot = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

test('pictures have their room, in all scripts of an account together; what is deleted makes some', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'velmora-room-'))
  const running = await startServer({ dataFolder, uploadRoom: 2.5 * dot.length, reportRoom: 100 })
  const mara = await new TestClient(running.url).signUp('mara@example.com')
  const upload = (scriptId: string) =>
    mara.request('upload-image', { scriptId, purpose: 'paragraph' }, new File([new Uint8Array(dot)], 'dot.png'))
  const [{ scriptId: first, draftId }, { scriptId: second }] = [await mara.newScript(), await mara.newScript()]
  await upload(first)
  await upload(second)
  // Two pictures are stored, and a third would make 3 of 2.5. It goes to the first script again,
  // so it is the sum over both scripts that refuses it.
  await expect(upload(first)).rejects.toMatchObject(refusal('too-large'))
  // A pasted one is left out, and the writer hears why.
  await mara.connect()
  const pasted = newParagraph('image', { imageSource: `data:image/png;base64,${dot.toString('base64')}` })
  const kept = await mara.send('upload-paragraph-images', { topic: ['drafts', draftId], paragraphs: [pasted] })
  expect(kept.noRoom).toContain('no more room for pictures')
  const before = await mara.query<UploadRoomUse>('upload-room')
  expect(before).toMatchObject({ used: 2 * dot.length, room: 2.5 * dot.length, works: [{ draftId }, {}] })
  // Deleting tells the room nothing. The next upload doesn't fit the remembered two pictures, so
  // the folders are counted again: one is left, and 1 + 1 stays within 2.5.
  await mara.request('delete-script', { scriptId: second })
  await upload(first)

  mkdirSync(join(dataFolder, 'reports'))
  writeFileSync(join(dataFolder, 'reports', '2026-01-01-crash-1.json'), 'x'.repeat(90))
  await expect(mara.post('/crash-reports', { message: 'no way' })).rejects.toMatchObject(refusal('not-available'))
  await running.close()
  rmSync(dataFolder, { recursive: true })
})
