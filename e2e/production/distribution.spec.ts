/*
 * Sends a script to two project contacts and one member of a new group, then opens the file from
 * the letter and watches the count of openings change. The letters are read from the server's data
 * folder, so the test process and the server have to share that folder. Whatever is chosen before
 * sending decides the recipient count, which the later steps rely on.
 */
import { expect, test } from '@playwright/test'
import { newId } from '#domain/ids'
import type { Account, CreateScriptAnswer } from '#protocol'
import { confirmationWords, mails } from '#server/testing/mail'
import { paragraphs, signUp } from '../people'

test('a script goes to everybody by letter, and its sender sees who has opened it', async ({ browser, baseURL }) => {
  const folder = process.env['VELMORA_DATA']!
  let draftId = ''
  const page = await signUp(browser, baseURL!, 'ada', async (account) => {
    const { email } = await account.query<Account>('current-account')
    // The words that confirm the address come out of the letter written at sign-up, so the account
    // is confirmed without a mailbox.
    await account.request('confirm-email', { token: confirmationWords(folder, email) })
    const script = await account.post<CreateScriptAnswer>('/scripts', { edition: 'velmorapro' })
    draftId = script.draftId
    const projectId = newId()
    await account.request('create-project', { id: projectId, name: 'Estuary', scriptId: script.scriptId })
    for (const name of ['Noor', 'Jon'])
      await account.request('create-project-contact', { projectId, name, email: `${name}.${newId()}@example.org` })
    // This contact has no address on purpose: selecting everybody must name him as not reached and
    // leave him out of the count.
    await account.request('create-project-contact', { projectId, name: 'Pat Driver' })
  })
  await page.goto(`/drafts/${draftId}`)
  await paragraphs(page).first().waitFor()
  await page.keyboard.type('INT. TOLL HOUSE - DAY')
  const open = async () => {
    await page.locator('#nav-bar-production-menu').click()
    await page.getByRole('menuitem', { name: 'Distribution' }).click()
  }
  await open()
  const dialog = page.getByRole('dialog', { name: 'Distribution' })
  await dialog.getByRole('button', { name: 'New Distribution' }).click()
  await dialog.getByRole('button', { name: 'Groups' }).click()
  await dialog.getByRole('button', { name: 'New group' }).click()
  const group = dialog.getByRole('region', { name: 'New group' })
  // The id makes the address unique, so the search through the letters below finds the one of this
  // run.
  const address = `crew.${newId()}@example.org`
  await group.getByLabel('Name', { exact: true }).fill('Tomas')
  await group.getByLabel('Email').fill(address)
  await group.getByRole('button', { name: 'Add Member' }).click()
  await expect(group.getByText(address)).toBeVisible()
  await group.getByLabel('Name', { exact: true }).fill('Lena')
  await group.getByLabel('Email').fill('lena@example.org')
  await group.getByRole('button', { name: 'Add Member' }).click()
  await group.getByRole('button', { name: 'Remove Lena' }).click()
  await expect(group.getByText('lena@example.org')).toBeHidden()

  await dialog.getByLabel('Email Subject').fill('Blue pages')
  await dialog.getByLabel('Message').fill('Please read scene 1.')
  // The message must survive a reload before anything is sent.
  await page.reload()
  await open()
  await expect(dialog.getByLabel('Message')).toHaveValue('Please read scene 1.')
  await dialog.getByRole('button', { name: 'Select all' }).click()
  await expect(dialog.getByText('Not reached, without an email address: Pat Driver')).toBeVisible()
  await dialog.getByRole('button', { name: 'Send Distribution' }).click()
  // Noor, Jon and Tomas make three. Lena was removed again, and Pat Driver cannot be reached.
  await expect(dialog.getByText('3 recipients · 0 opened')).toBeVisible()

  const mail = mails(folder).find((each) => each.startsWith(`To: ${address}\n`))!
  expect(mail).toContain('Please read scene 1.')
  // This request comes from the test process and carries none of the page's cookies, so the link
  // in the letter has to be enough. It is also the one opening counted below.
  const file = await fetch(`${baseURL}${/\/distro\/\w+/.exec(mail)![0]}`)
  expect(file.headers.get('content-type')).toBe('application/pdf')
  await dialog.getByRole('button', { name: 'Reload' }).click()
  await expect(dialog.getByText('3 recipients · 1 opened')).toBeVisible()
})
