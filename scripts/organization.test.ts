/*
 * Starts a server on a temporary data folder and runs the command-line script against the same
 * folder as a child process, once for each step. The steps build on each other: a school made or
 * renamed by one call is what the next one finds, so their order matters.
 */
import { spawnSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { startServer } from '#server/main'

test('a school is made once, in the words that there are, and can be renamed and taken back', async () => {
  const data = mkdtempSync(join(tmpdir(), 'velmora-organization-'))
  const running = await startServer({ dataFolder: data })
  const script = fileURLToPath(new URL('./organization.mjs', import.meta.url))
  let taken = {}
  // Reads `taken` anew at each call, so a new assignment replaces the earlier flags instead of
  // adding to them. A refusal comes back as text too, which lets one `expect` tell success from
  // failure.
  const run = (...words: string[]) => {
    const env = { ...process.env, ...taken, VELMORA_DATA: data }
    const { status, stdout, stderr } = spawnSync(process.execPath, [script, ...words], { env, encoding: 'utf8' })
    return status === 0 ? stdout : `refused: ${stderr}`
  }
  const head = 'head@harbour.example'
  expect(run('Harbour School', head, '--shool')).toMatch(/^refused: Unknown option '--shool'/)
  expect(run('Harbour School', head, '--school')).toContain(head)
  // Other capitals still count as the same name.
  expect(run('harbour school', head)).toMatch(/^refused: .*already/)
  expect(run('Harbour School', '--rename', 'Harbour College')).toContain('Harbour College')
  expect(run('Harbour School', '--remove')).toMatch(/^refused: There is no/)
  expect(run('Harbour College', '--remove')).toContain('gone')
  // What npm keeps for itself where nobody wrote "--" before it.
  taken = { npm_config_school: 'true' }
  expect(run('Dune School', head)).toMatch(/school "Dune School"/)
  taken = { npm_config_rename: 'true' }
  expect(run('Dune School', 'Dune College')).toContain('Dune College')
  taken = { npm_config_remove: 'true' }
  expect(run('Dune College')).toContain('gone')
  // The server lets go of the folder before it is deleted.
  await running.close()
  rmSync(data, { recursive: true })
})
