import { expect, test } from '@playwright/test'
import { confirmAddress } from '#server/testing/mail'
import { organizationOf } from '#server/testing/organizations'
import { signUp } from '../people'
import { linkInMail } from './mailbox'

const password = 'six-oh-four'

test('a class is invited by a list with a wrong address, and a student comes by the letter', async ({
  browser,
  baseURL,
}) => {
  const data = process.env['VELMORA_DATA']!
  const school = `Harbour ${Date.now()}`
  const teacher = await signUp(browser, baseURL!, 'ines', async (ines) => {
    await confirmAddress(ines, data)
    const { email } = await ines.query<{ email: string }>('current-account')
    await organizationOf(ines, email, data, { name: school, isSchool: true })
  })
  await teacher.getByRole('button', { name: /^Ines/ }).click()
  await teacher.getByRole('menuitem', { name: `${school} management` }).click()
  const dialog = teacher.getByRole('dialog', { name: `${school} management` })
  await dialog.getByRole('textbox', { name: 'Classroom name' }).fill('Radio drama')
  await teacher.keyboard.press('Enter')
  await dialog.getByRole('button', { name: 'Radio drama' }).click()

  const una = `una.${Date.now()}@kyst.example`
  const emails = dialog.getByRole('textbox', { name: 'Enter email' })
  await emails.fill(`${una}, vidar.kyst.example`)
  await dialog.getByRole('button', { name: 'Add students' }).click()
  await expect(emails).toHaveValue('vidar.kyst.example')
  await expect(teacher.getByText('Student added. But the following emails were found invalid')).toBeVisible()
  await teacher.reload()
  await expect(emails).toHaveValue('vidar.kyst.example')

  const student = await (await browser.newContext({ baseURL: baseURL! })).newPage()
  await student.goto(await linkInMail(una, 'invites you to "Radio drama"'))
  await student.getByRole('button', { name: 'Sign up' }).click()
  await student.reload()
  await student.getByLabel('Email address').fill(una)
  await student.getByRole('button', { name: 'Create an account' }).click()
  await student.getByLabel('Your password').fill(password)
  await student.getByRole('button', { name: 'Agree & Continue' }).click()
  await expect(student.getByText(`This account is owned by “${school} > Radio drama”.`)).toBeVisible()

  // The teacher sees who came, and has to show who they are before the account is released.
  await dialog.getByRole('button', { name: 'Actions for Una' }).click()
  await teacher.getByRole('menuitem', { name: 'Release account' }).click()
  await teacher.getByLabel('Password', { exact: true }).fill(password)
  await teacher.keyboard.press('Enter')
  await expect(teacher.getByText('Account released. It keeps its work.')).toBeVisible()
})
