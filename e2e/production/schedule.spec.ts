import { expect, type Page, test } from '@playwright/test'
import { newId } from '#domain/ids'
import type { Invitation } from '#protocol'
import { signUp } from '../people'

const names = (page: Page) => page.getByLabel('Name of the board')

async function expectBoards(page: Page, ...boards: string[]): Promise<void> {
  await expect(names(page)).toHaveCount(boards.length)
  for (const [place, board] of boards.entries()) await expect(names(page).nth(place)).toHaveValue(board)
}

test('two people write in one schedule, whose code comes when somebody opens it', async ({ browser, baseURL }) => {
  let draftId = ''
  let token = ''
  const page = await signUp(browser, baseURL!, 'ada', async (account) => {
    const projectId = newId()
    await account.request('create-project', { id: projectId, name: 'Estuary' })
    ;({ draftId } = await account.request('create-schedule', { projectId }))
    const { queryResults = [] } = await account.request('send-invitations', { projectId, role: 'author', link: {} })
    const [, invitation] = queryResults.find(([[branch]]) => branch === 'invitations')!
    ;({ token } = invitation as Invitation)
  })
  const other = await signUp(browser, baseURL!, 'ben', async (account) => {
    await account.request('accept-invitation', { token })
  })
  const loaded: string[] = []
  page.on('request', (request) => loaded.push(request.url()))
  const wing = () => loaded.filter((url) => url.includes('/assets/schedule-'))
  await page.reload()
  await page.getByText('Estuary').first().waitFor()
  expect(wing()).toEqual([])

  for (const each of [page, other]) await each.goto(`/drafts/${draftId}`)
  await page.getByRole('button', { name: 'Add board' }).click()
  expect(wing()).toHaveLength(1)
  await expectBoards(other, 'Main Schedule')
  await other.getByRole('button', { name: 'Add board' }).click()
  await names(page).first().fill('First unit')
  await names(page).first().press('Enter')
  await expectBoards(other, 'First unit', 'Board 2')

  await page.keyboard.press('Control+z')
  await expectBoards(other, 'Main Schedule', 'Board 2')
  await page.reload()
  await expectBoards(page, 'Main Schedule', 'Board 2')
})
