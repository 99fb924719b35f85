/*
 * Deletes an owner's account while a collaborator has the shared script and the shared project
 * open in two tabs, and waits for both to say so. The owner acts through requests of a test
 * client, the collaborator through pages of one browser context, and nothing reloads them after
 * the deletion.
 */
import { expect, test } from '@playwright/test'
import { newId } from '#domain/ids'
import { TestClient } from '#server/testing/client'
import { invite, unlock } from '#server/testing/people'
import { signUp } from '../people'

test('whoever works with somebody hears that their account is gone, and their works with it', async ({
  browser,
  baseURL,
}) => {
  const mara = await new TestClient(baseURL!).signUp(`mara.${newId()}@example.org`)
  const { scriptId, draftId } = await mara.newScript('Slack Water')
  const projectId = newId()
  await mara.request('create-project', { id: projectId, name: 'Season of Tides' })
  const page = await signUp(browser, baseURL!, 'jonas', async (jonas) => {
    await invite(mara, { scriptId }, jonas, 'author')
    await invite(mara, { projectId }, jonas, 'author')
  })
  const project = await page.context().newPage()
  await project.goto(`/desk/projects/${projectId}`)
  await expect(project.getByRole('heading', { name: 'Season of Tides' })).toBeVisible()
  await page.goto(`/drafts/${draftId}`)
  await page.locator('#page-text-area [contenteditable=true]').click()
  await page.keyboard.type('She waits.')

  await unlock(mara)
  await mara.request('delete-own-account', {})
  await expect(page.getByText('This script was deleted')).toBeVisible()
  await expect(project.getByText('This project was deleted')).toBeVisible()
  // The test put jonas in no other project, so once this one is gone the list has to be empty.
  await expect(project.getByText('No projects yet')).toBeVisible()
})
