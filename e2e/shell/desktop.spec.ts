/*
 * Runs the installed program against a server of its own and a separate signed-in browser, from
 * login to a second start with the server dead. Links of the program's own scheme carry the login:
 * `linkAfter` catches them in the browser, and `follow` passes them on as arguments of another
 * start. All starts share one data folder, which is how a later one meets the running program and
 * how the script is found again.
 */
import { mkdtempSync, readdirSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, type Page, test } from '@playwright/test'
import { OwnServer } from '../drafts/own-server'
import { newScript, paragraphs, signUp } from '../people'
import { quit, startProgram } from './program'

const newFolder = () => mkdtempSync(join(tmpdir(), 'velmora-desktop-'))

const filesIn = (folder: string) =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))

/** Where a signed-in browser leads the installed program after something was done there. */
async function linkAfter(page: Page, action: () => Promise<unknown>): Promise<string> {
  const links: string[] = []
  // A link to another program never becomes a page that one could wait for. The DevTools session
  // reports the navigation when it is requested, and it listens before the action runs.
  const session = await page.context().newCDPSession(page)
  await session.send('Page.enable')
  session.on('Page.frameRequestedNavigation', ({ url }) => links.push(url))
  await action()
  await expect.poll(() => links.at(-1), { message: 'a link to the program' }).toMatch(/^velmorapro:/)
  return links.at(-1)!
}

async function logInToApp(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Start a new script' }).waitFor()
  await page.keyboard.press('Control+,')
  await page.getByRole('button', { name: 'App', exact: true }).click()
  await page.getByRole('button', { name: 'Log in to app' }).click()
}

test('a browser lets the program in; it keeps the last word when it quits, and opens without a server', async ({
  browser,
}) => {
  // Two more browsers start for it, one after the other.
  test.slow()
  const server = new OwnServer()
  await server.start()
  const mine = newFolder()
  const opened: string[] = []
  const openOutside = (url: string) => void opened.push(url)
  const options = { dataFolder: newFolder(), server: server.url, answerDialog: () => mine, openOutside }
  const first = (await startProgram(options))!
  const { page } = first
  await expect(page.getByRole('button', { name: 'Log in' })).toBeVisible()
  const visit = await signUp(browser, server.url)
  // The first program still runs on this data folder, so a start with a link hands it over and
  // gives back `undefined`.
  const follow = async (link: string) => expect(await startProgram({ ...options, args: [link] })).toBeUndefined()
  // Anybody could have made such a link, so the program asks the browser itself.
  await follow(await linkAfter(visit, () => logInToApp(visit)))
  await expect.poll(() => opened).toHaveLength(1)
  // The first link only made the program open an address outside. Visiting that in the signed-in
  // browser yields the second link, which completes the login.
  await follow(await linkAfter(visit, () => visit.goto(opened[0]!)))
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
  // The program quits right after the last letter, without waiting for anything to settle. Both
  // the backup and the next start must still have "hig".
  await quit(first)
  const [copy] = filesIn(join(mine, 'Velmora Backups'))
  expect(readFileSync(copy!, 'utf8')).toContain('INT. FERRY\n\nThe water is hig')

  await server.stop('SIGKILL')
  const second = (await startProgram(options))!
  const written = () =>
    expect(paragraphs(second.page)).toHaveText(['int. ferry', 'The water is hig'], { ignoreCase: true })
  await written()
  // As the browser's own menu does.
  await second.page.reload()
  await written()
  await quit(second)
})
