/*
 * Makes small builds in a temporary folder and swaps them in under one running server, then asks
 * that server for their parts over HTTP. The builds get pretended dates, so a week passes without
 * waiting, and each test step relies on the folders that the step before left.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { builtPage } from '#server/http/pages'
import { replaceBuild } from './replace-build.mjs'

const folder = mkdtempSync(join(tmpdir(), 'velmora-build-'))
const [next, current, earlier] = ['next', 'page', 'page-earlier'].map((name) => join(folder, name)) as [
  string,
  string,
  string,
]
const day = 24 * 3_600_000

function build(word: string, daysLater: number): void {
  mkdirSync(join(next, 'assets'), { recursive: true })
  writeFileSync(join(next, 'index.html'), word)
  writeFileSync(join(next, `assets/part-${word}.js`), word)
  writeFileSync(join(next, 'assets/same.js'), 'same')
  replaceBuild(next, current, earlier, new Date(Date.now() + daysLater * day))
}

build('one', 0)
/**
 * Created between the first build and the second, so it plays the server that was already running
 * when a new build arrived.
 */
const server = createServer(builtPage(current, 'velmorapro')).listen(0)
afterAll(() => {
  server.close()
  rmSync(folder, { recursive: true })
})

/**
 * A failed request gives its status, so a part that is gone compares as 404.
 */
async function get(path: string): Promise<string | number> {
  const response = await fetch(`http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`)
  return response.ok ? response.text() : response.status
}

test('a page that was open before a new build finds its parts for a week', async () => {
  expect(await get('/desk')).toBe('one')
  build('two', 1)
  // The server is still the one of that page.
  expect(await get('/desk')).toBe('one')
  const parts = () => Promise.all(['one', 'two', 'three'].map((word) => get(`/assets/part-${word}.js`)))
  expect(await parts()).toEqual(['one', 'two', 404])
  expect(await get('/assets/same.js')).toBe('same')
  // Part one was set aside on day 1 and is six days old here, so it stays.
  build('three', 7)
  expect(await parts()).toEqual(['one', 'two', 'three'])
  // The same build again sets nothing more aside. On day 9 part one is eight days old and goes,
  // while part two, set aside on day 7, stays.
  build('three', 9)
  expect(readdirSync(join(earlier, 'assets'))).toEqual(['part-two.js'])
  expect(readdirSync(join(current, 'assets'))).toEqual(['part-three.js', 'same.js'])
  expect(await get('/assets/../../next/x.js')).toBe(404)
})
