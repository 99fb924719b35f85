/*
 * Tries the writing of files on a real temporary folder: writes that fail midway, names that can't
 * be taken, leftovers of a killed server and a seal key without content. After a failure the
 * folder is listed, because a forgotten unfinished file would show there.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { keepFile, keepFileNow, keepWritten, removeUnfinished } from './kept-files'
import { Seal } from './seal'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'velmora-files-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

test('a file is there whole or not at all', async () => {
  const path = join(folder, 'images', 'one', 'dot.png')
  // Stops halfway like a full disk. The final name must not exist at that moment, the error has to
  // reach the caller, and only the new, empty folder may remain.
  const full = async (unfinished: string) => {
    writeFileSync(unfinished, 'half')
    expect(existsSync(path)).toBe(false)
    throw new Error('no space left on device')
  }
  await expect(keepWritten(path, full)).rejects.toThrow('no space')
  expect(readdirSync(join(folder, 'images', 'one'))).toEqual([])
  await keepFile(path, 'whole')
  expect(readFileSync(path, 'utf8')).toBe('whole')
  // The name is taken by something that no file can replace.
  mkdirSync(join(folder, 'taken', 'inner'), { recursive: true })
  // The content is written before the renaming fails on a folder that isn't empty, so this covers
  // the cleaning up after a late failure.
  expect(() => keepFileNow(join(folder, 'taken'), 'whole')).toThrow()
  expect(readdirSync(folder).sort()).toEqual(['images', 'taken'])
})

test('what a killed server was writing goes', async () => {
  await keepFile(join(folder, 'one.png'), 'whole')
  let left = ''
  await keepWritten(join(folder, 'two.png'), async (unfinished) => {
    // The unfinished name is free again once the file has been renamed. Writing to it afterwards
    // imitates what a killed server leaves.
    left = unfinished
    writeFileSync(unfinished, 'whole')
  })
  writeFileSync(left, 'half')
  // Sets the time of change to one second after the start of 1970, so the leftover is older than
  // the limit without any waiting.
  utimesSync(left, 1, 1)
  await removeUnfinished(folder, Date.now() - 1000)
  expect(readdirSync(folder).sort()).toEqual(['one.png', 'two.png'])
})

test('a key that a full disk cut off is refused with a sentence', () => {
  writeFileSync(join(folder, 'seal.key'), '')
  expect(() => new Seal(folder)).toThrow('is damaged')
})
