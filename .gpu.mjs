/*
 * Drives a Chromium window through sign-up and the making of a script on a local server, then
 * types ten lines and prints how much processor time that took. Command-line arguments go to the
 * browser as they are and are printed beside the last totals. Snapshots of the renderer threads
 * before typing, after it and five seconds later are subtracted from one another. The last sum
 * covers the whole life of each process, sign-up included, grouped by kind.
 */
import { chromium } from 'playwright'
import { execSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
/**
 * A process without children makes pgrep fail, and "|| true" keeps execSync from throwing then.
 * The shell that runs pgrep is itself a child and may be listed, though it is gone when somebody
 * reads its files.
 */
const tree = (pid) => [pid, ...execSync(`pgrep -P ${pid} || true`).toString().split('\n').filter(Boolean).flatMap((p) => tree(p))]
const args = process.argv.slice(2)
const browser = await chromium.launch({ executablePath: process.env.C ?? '/usr/bin/chromium', args })
const page = await (await browser.newContext({ baseURL: 'http://127.0.0.1:9310', viewport: { width: 1440, height: 900 } })).newPage()
await page.goto('/signup')
await page.getByLabel('Email address').fill(`g.${Date.now()}@example.org`)
await page.getByRole('button', { name: 'Create an account' }).click()
await page.getByRole('button', { name: 'Skip for now' }).click()
await page.getByLabel('Your password').fill('six-oh-four')
await page.getByRole('button', { name: 'Agree & Continue' }).click()
await page.getByRole('button', { name: 'Skip for now' }).click()
await page.waitForURL('**/desk**')
await page.getByRole('button', { name: 'Start a new script' }).click()
await page.getByLabel('Title', { exact: true }).fill('Tide Office')
await page.getByRole('button', { name: 'Create script' }).click()
await page.waitForURL('**/drafts/**')
// Keyboard input goes to whatever has the focus, so typing has to wait for the editor.
await page.locator('#page-text-area [contenteditable=true]:focus').waitFor()
/**
 * The thread's name may hold blanks, so fields are counted from behind its closing bracket: f[11]
 * and f[12] are user and system time in ticks. At 100 ticks a second, 150 and 50 make 2 seconds.
 * Threads of one name in one process are added up.
 */
const threads = () => { const out = {}; for (const pid of tree(process.pid)) { let c; try { c = readFileSync(`/proc/${pid}/cmdline`, 'utf8') } catch { continue } if (!c.includes('--type=renderer')) continue; for (const t of execSync(`ls /proc/${pid}/task`).toString().split('\n').filter(Boolean)) { try { const raw = readFileSync(`/proc/${pid}/task/${t}/stat`, 'utf8'); const f = raw.split(') ').pop().split(' '); const n = readFileSync(`/proc/${pid}/task/${t}/comm`, 'utf8').trim(); out[n + ' ' + pid] = (out[n + ' ' + pid] ?? 0) + (+f[11] + +f[12]) / 100 } catch {} } } return out }
const t0 = threads(); console.log('before typing', JSON.stringify(t0))
const started = Date.now()
for (let i = 0; i < 10; i++) { await page.keyboard.type('The tide comes in and nobody looks at the clock.'); await page.keyboard.press('Enter') }
const late = () => 0
const treeX = (pid) => [pid, ...execSync(`pgrep -P ${pid} || true`).toString().split('\n').filter(Boolean).flatMap((p) => tree(p))]
/**
 * A thread that is new since the first snapshot counts from zero.
 */
const t1 = threads(); console.log('typing took', Date.now() - started, JSON.stringify(Object.fromEntries(Object.entries(t1).map(([k, v]) => [k, +(v - (t0[k] ?? 0)).toFixed(2)]).filter(([, v]) => v > 0.05))))
await page.waitForTimeout(5000); const t2 = threads(); console.log('idle 5 s', JSON.stringify(Object.fromEntries(Object.entries(t2).map(([k, v]) => [k, +(v - (t1[k] ?? 0)).toFixed(2)]).filter(([, v]) => v > 0.03))))
let sum = {}
// Chromium's main process has no --type and counts as "browser". A process that ended meanwhile is
// passed over.
for (const pid of tree(process.pid)) { try { const f = readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ').pop().split(' '); const c = readFileSync(`/proc/${pid}/cmdline`, 'utf8'); const k = c.includes('chromium') ? (/--type=([a-z-]+)/.exec(c)?.[1] ?? 'browser') : 'node'; sum[k] = (sum[k] ?? 0) + (+f[11] + +f[12]) / 100 } catch {} }
console.log(args.join(' '), JSON.stringify(sum), 'total', Object.values(sum).reduce((a, b) => a + b, 0))
await browser.close()
