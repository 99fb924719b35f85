/*
 * Lets ada add, merge and split the resources of an empty schedule while ben, invited to read,
 * watches the same list. Nearly every change is made on ada's page and awaited on ben's, so the
 * checks cover syncing as well. Two strips are created first because new resources are linked with
 * the strips that exist by then. The later steps use the resources of the earlier ones, so their
 * order matters.
 */
import { expect, type Page, test } from '@playwright/test'
import { newId } from '#domain/ids'
import { signUp } from '../people'
import { invitationTo } from './beginnings'

const list = (page: Page) => page.getByRole('region', { name: 'All Resources' })
/**
 * Exact, because Ines is also a part of Ines Varga, and Abel a part of Old Abel.
 */
const row = (page: Page, name: string) => list(page).getByRole('button', { name, exact: true })
const inspector = (page: Page) => page.getByRole('complementary', { name: 'Right sidebar' })
/**
 * The space after the number keeps Strip 1 from matching Strip 10.
 */
const stripOf = (page: Page, number: number) =>
  inspector(page).getByRole('button', { name: new RegExp(`^Strip ${number} `) })

test('one of two people keeps the resources of a shoot, and the other one reads them', async ({ browser, baseURL }) => {
  let [draftId, token] = ['', '']
  const page = await signUp(browser, baseURL!, 'ada', async (account) => {
    const projectId = newId()
    await account.request('create-project', { id: projectId, name: 'Estuary' })
    ;({ draftId } = await account.request('create-schedule', { projectId }))
    // This invitation only lets ben read, which is why the button for editing is disabled for him
    // below.
    token = await invitationTo(account, projectId, 'readonly')
  })
  const reader = await signUp(browser, baseURL!, 'ben', async (account) => {
    await account.request('accept-invitation', { token })
  })
  await page.goto(`/drafts/${draftId}`)
  await page.getByRole('button', { name: 'Add board' }).click()
  await page.getByRole('region', { name: 'Unscheduled Strips' }).getByRole('button', { name: 'Create Strip' }).click()
  // The explanation is dismissed for good here, so the second strip is made by a single click
  // without a dialog.
  await page.getByRole('dialog').getByText("Don't show this info again").click()
  await page.getByRole('dialog').getByRole('button', { name: 'Create Strip' }).click()
  await page.getByRole('button', { name: 'Strip 1', exact: true }).waitFor()
  await page.getByRole('region', { name: 'Unscheduled Strips' }).getByRole('button', { name: 'Create Strip' }).click()
  await page.getByRole('button', { name: 'Strip 2', exact: true }).waitFor()

  await reader.goto(`/drafts/${draftId}?mode=resource`)
  await list(reader).waitFor()

  // Creates a resource in a category and links it with all strips. The optional callback fills in
  // further fields after the name and before Create. It returns once the reader's list shows the
  // name, so calls in a row cannot overtake each other.
  const add = async (category: string, name: string, more?: () => Promise<void>) => {
    await page.getByRole('button', { name: new RegExp(`^${category}`) }).click()
    await list(page).getByRole('button', { name: 'New Resource' }).first().click()
    await page.keyboard.type(name)
    await more?.()
    await page.getByText('Link with all existing strips').click()
    await page.getByRole('button', { name: 'Create', exact: true }).click()
    await row(reader, name).waitFor()
  }

  await test.step('somebody of the crew comes with a number to call', async () => {
    await add('Crew', 'Gaffer', async () => {
      await page.getByRole('button', { name: 'New contact' }).click()
      await page.keyboard.type('Ida Brown')
      await page.getByLabel('Phone').fill('555 1234')
    })
    await row(reader, 'Gaffer').click()
    await expect(inspector(reader)).toContainText('555 1234')
    // The second strip was made before the gaffer, so it has to be among his links.
    await expect(stripOf(reader, 2)).toBeVisible()
    await expect(inspector(reader).getByRole('button', { name: 'Edit details' })).toBeDisabled()
  })

  await test.step('two that are the same become one, and one step back parts them', async () => {
    for (const name of ['Ines', 'Ines Varga', 'Abel']) await add('Cast', name)
    await row(page, 'Ines').click()
    await page.getByRole('button', { name: 'Merge...' }).click()
    await page.getByLabel('Select a resource').click()
    // Typing narrows the choice to Ines Varga and Enter takes her. She is the one who remains, so
    // Ines disappears from both lists until the undo brings her back.
    await page.keyboard.type('Varga')
    await page.keyboard.press('Enter')
    await page.getByRole('button', { name: 'Merge', exact: true }).click()
    await expect(row(reader, 'Ines')).toBeHidden()
    await expect(inspector(page).getByRole('heading', { name: 'Ines Varga' })).toBeVisible()
    await page.keyboard.press('Control+z')
    await expect(row(reader, 'Ines')).toBeVisible()
  })

  await test.step('a split needs the server, which gives some strips to somebody new', async () => {
    // Used twice, first without a connection and then with one. It starts from the row each time,
    // so the refused attempt leaves nothing that the second depends on.
    const split = async () => {
      await row(page, 'Abel').click()
      await page.getByRole('button', { name: 'Split…' }).click()
      await page.getByLabel('New resource name').fill('Old Abel')
      // The first box stands for Strip 1, so Old Abel gets that one and Strip 2 stays with Abel.
      await page.getByRole('checkbox').first().click()
      await page.getByRole('button', { name: 'Split', exact: true }).click()
    }
    await page.context().setOffline(true)
    // Waits until the page has noticed the lost connection; a split tried sooner might not be
    // refused.
    await expect(page.locator('#connection-status[aria-label="Saved and synced."]')).toBeHidden()
    await split()
    await page.getByText('Reconnect before splitting the resource.').waitFor()
    await page.context().setOffline(false)
    // The second try needs the connection back, and the same status tells when it is.
    await page.locator('#connection-status[aria-label="Saved and synced."]').waitFor()
    await split()
    await row(reader, 'Old Abel').click()
    await expect(stripOf(reader, 1)).toBeVisible()
    await expect(stripOf(reader, 2)).toBeHidden()
  })

  await test.step('on a phone the places and the inspector lie over the list', async () => {
    // At this width the list, the places and the inspector are reached through tabs, so each has
    // to be brought up before something in it can be clicked.
    await reader.setViewportSize({ width: 390, height: 844 })
    const tab = (name: string) => reader.getByRole('tab', { name, exact: true })
    await tab('All').click()
    await reader.getByRole('navigation', { name: 'Schedule' }).getByRole('button', { name: 'All Resources' }).click()
    await row(reader, 'Abel').click()
    await tab('Inspector').click()
    await expect(reader.getByRole('heading', { name: 'Abel' })).toBeVisible()
  })
})
