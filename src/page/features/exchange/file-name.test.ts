/*
 * Compares whole file names: runs of replaced signs shrink to one underscore, letters beyond ASCII
 * stay, and without any words the name is 'Untitled'.
 */
import { expect, test } from 'vitest'
import { exportFileName } from './file-name'

test('file names hold nothing that a file system could take for something else', () => {
  const cases: [string, string, string][] = [
    ['Slack Water', '', 'Slack_Water'],
    ['../etc/passwd: a comedy', 'Draft 2', '_etc_passwd_a_comedy-Draft_2'],
    ['Ødegård – søndag', '', 'Ødegård_søndag'],
    ['', '', 'Untitled'],
  ]
  for (const [title, version, name] of cases) expect(exportFileName(title, version)).toBe(name)
})
