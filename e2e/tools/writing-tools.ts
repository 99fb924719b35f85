import { expect, type Page } from '@playwright/test'
import { paragraphs } from '../people'

/** A scene with a speech, typed as writers do. */
export const scene = ['int. tide office - night', 'One room, one window.', 'ines', 'High water, six-oh-four.'] as const

export async function typeScene(page: Page): Promise<void> {
  const { keyboard } = page
  await keyboard.type(scene[0])
  await keyboard.press('Enter')
  await keyboard.type(scene[1])
  await keyboard.press('Enter')
  await keyboard.press('Tab')
  await keyboard.type(scene[2])
  await keyboard.press('Enter')
  await keyboard.type(scene[3])
  await expectScript(page, scene)
}

export const expectScript = (page: Page, texts: readonly string[]) =>
  expect(paragraphs(page)).toHaveText([...texts], { ignoreCase: true })

/** An entry of a paragraph's own menu, which opens from its glyph in the margin. */
export async function chooseInMenu(page: Page, paragraph: number, ...path: readonly string[]): Promise<void> {
  await page.locator('#page-text-area .element-icon').nth(paragraph).click()
  // Behind a name may stand its keys.
  for (const name of path) await page.getByRole('menuitem', { name: new RegExp(`^${name}`) }).click()
}

/** Runs a command by its name, as the palette finds it. */
export async function runCommand(page: Page, name: string): Promise<void> {
  await page.keyboard.press('Control+K')
  const palette = page.locator('#command-input')
  await expect(palette).toBeFocused()
  await page.keyboard.type(name)
  await expect(page.getByRole('option', { name, selected: true })).toBeVisible()
  await page.keyboard.press('Enter')
  await expect(palette).toHaveCount(0)
}
