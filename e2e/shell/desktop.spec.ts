import { mkdtempSync, readdirSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from '@playwright/test'
import { TestClient } from '#server/testing/client'
import { OwnServer } from '../drafts/own-server'
import { newScript, paragraphs } from '../people'
import { quit, startProgram } from './program'

const newFolder = () => mkdtempSync(join(tmpdir(), 'velmora-desktop-'))

const filesIn = (folder: string) =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))

test('the program keeps the last word when it quits, and opens the script again without a server', async () => {
  // Two browsers start for it, one after the other.
  test.slow()
  const server = new OwnServer()
  await server.start()
  const account = await new TestClient(server.url).signUp('mara@example.org', 'six-oh-four')
  await account.request('save-user-settings', { changes: [[['welcome', 'setupDone'], true]] })

  const dataFolder = newFolder()
  const mine = newFolder()
  const answerDialog = (text: string) => (text.startsWith('Save') ? join(mine, 'ferry') : mine)
  const options = { dataFolder, server: server.url, answerDialog }
  const first = (await startProgram(options))!
  const { page } = first
  await page.getByRole('button', { name: 'Use email and password' }).click()
  await page.getByLabel('Email address').fill('mara@example.org')
  await page.getByLabel('Password', { exact: true }).fill('six-oh-four')
  await page.getByRole('button', { name: 'Sign in' }).click()
  await page.getByRole('button', { name: 'Start a new script' }).waitFor()

  await page.keyboard.press('Control+,')
  await page.getByRole('button', { name: 'Backups' }).click()
  await page.getByRole('button', { name: 'Choose folder' }).click()
  await expect(page.getByText(mine)).toBeVisible()
  await page.keyboard.press('Escape')

  await newScript(page, 'Slack Water')
  await page.keyboard.type('int. ferry')
  await page.keyboard.press('Enter')
  await page.keyboard.type('The water is hig')
  expect(await startProgram(options)).toBeUndefined()
  await quit(first)
  const [copy] = filesIn(join(mine, 'Velmora Backups', 'Slack Water'))
  expect(readFileSync(copy!, 'utf8')).toContain('INT. FERRY\n\nThe water is hig')

  await server.stop('SIGKILL')
  const second = (await startProgram(options))!
  await expect(paragraphs(second.page)).toHaveText(['int. ferry', 'The water is hig'], { ignoreCase: true })
  await quit(second)
})
