/*
 * Fills a temporary data folder with files of known age and checks which of them `installers`
 * picks for each system.
 */
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { installers } from './installers'

const data = mkdtempSync(join(tmpdir(), 'velmora-installers-'))
afterEach(() => rmSync(data, { recursive: true, force: true }))

test('the newest program for each system is offered, and nothing else that lies there', () => {
  // The folder `installers` isn't there yet, which counts as empty.
  expect(installers(data).size).toBe(0)
  mkdirSync(join(data, 'installers'))
  const names = [
    'Velmora-3.9.0.dmg',
    'Velmora-3.10.0.dmg',
    'Velmora-3.10.0-arm64.dmg',
    'Velmora Setup 3.10.0.exe',
    'latest.yml',
  ]
  // Times are in seconds, so each file is a second newer than the one before: 3.10.0 wins over
  // 3.9.0 by age, not by its name.
  for (const [age, name] of names.entries()) {
    writeFileSync(join(data, 'installers', name), '')
    utimesSync(join(data, 'installers', name), 1000 + age, 1000 + age)
  }
  expect(Object.fromEntries([...installers(data)].map(([kind, { name }]) => [kind, name]))).toEqual({
    win: 'Velmora Setup 3.10.0.exe',
    mac: 'Velmora-3.10.0.dmg',
    'mac-arm64': 'Velmora-3.10.0-arm64.dmg',
  })
})
