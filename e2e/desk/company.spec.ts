import { type Browser, expect, test } from '@playwright/test'
import { newId } from '#domain/ids'
import type { Invitation } from '#protocol'
import { paragraphs, signUp } from '../people'

/** A project with a script in it, its owner and a member who writes there; both look at it. */
async function company(browser: Browser, baseURL: string) {
  const projectId = newId()
  let token = ''
  const owner = await signUp(browser, baseURL, 'ines', async (ines) => {
    const { scriptId } = await ines.newScript('Slack Water')
    await ines.request('create-project', { id: projectId, name: 'Estuary Plays', scriptId })
    const { queryResults = [] } = await ines.request('send-invitations', { projectId, role: 'author', link: {} })
    token = (queryResults.find(([[branch]]) => branch === 'invitations')![1] as Invitation).token
  })
  const member = await signUp(browser, baseURL, 'sam', async (sam) => {
    await sam.request('accept-invitation', { token })
  })
  for (const page of [owner, member]) await page.goto(`/desk/projects/${projectId}`)
  return { owner, member }
}

test('whoever is given a script until a day hears of it and sees it in the list', async ({ browser, baseURL }) => {
  const { owner, member } = await company(browser, baseURL!)
  const main = owner.getByRole('main')
  await main.getByRole('listitem').getByRole('button', { name: 'More actions' }).press('Enter')
  await owner.getByRole('menuitem', { name: 'Status' }).press('ArrowRight')
  await owner.getByRole('menuitem', { name: 'Change status…' }).press('Enter')
  const dialog = owner.getByRole('dialog', { name: 'Change status' })
  await dialog.getByRole('button', { name: 'Change', exact: true }).click()
  await owner.getByRole('option', { name: 'Sam' }).click()
  await owner.keyboard.press('Escape')
  await dialog.getByLabel('Due date').click()
  // The calendar begins at today.
  await owner.getByRole('gridcell').locator('button:focus').press('Enter')
  await dialog.getByRole('radio', { name: 'Feedback' }).click()
  await dialog.getByLabel('Status message').fill('Act two is yours.')
  await dialog.getByRole('button', { name: 'Update status' }).click()
  await expect(main.getByRole('listitem')).toContainText(/Feedback.*due today/)

  await expect(member.getByRole('main').getByRole('listitem')).toContainText(/Feedback.*due today/)
  await member.getByRole('button', { name: /Notifications/ }).click()
  await member.getByText(/assigned you to Slack Water/).click()
  await member.getByRole('tab', { name: 'Status' }).click()
  await expect(member.getByText('Act two is yours.')).toBeVisible()
})

test('a project that lets nobody export keeps its scripts from a member', async ({ browser, baseURL }) => {
  const { owner, member } = await company(browser, baseURL!)
  await owner.getByRole('button', { name: 'Project Settings' }).click()
  const settings = owner.getByRole('dialog')
  await settings.getByRole('button', { name: 'Export and Security' }).click()
  await settings.getByRole('radio', { name: 'Admins' }).click()
  await owner.reload()
  await expect(settings.getByRole('radio', { name: 'Admins' })).toBeChecked()

  await member.getByRole('main').getByRole('link', { name: 'Slack Water' }).click()
  await member.waitForURL('**/drafts/**')
  await member.reload()
  await paragraphs(member).first().click()
  await member.keyboard.press('ControlOrMeta+e')
  await expect(member.getByRole('dialog').getByText('Export is disabled for this project.')).toBeVisible()
})
