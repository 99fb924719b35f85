/*
 * Walks the shortest road through the program, from sign-up to a script that is still there after
 * a reload or after its tab was closed.
 */
import { expect, test } from '@playwright/test'
import { newScript, paragraphs, settled, signUp, typeScene } from './people'

/**
 * Typed in lower case; the comparisons ignore case, so the page may show capitals.
 */
const scene = [
  'ext. harbour wall - dawn',
  'A tide gauge. The water touches none of it.',
  'ines',
  '(into phone)',
  "It's late.",
]

test('from sign-up to a scene that stays, typed by keyboard alone', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page, scene)
  await expect(paragraphs(page)).toHaveText(scene, { ignoreCase: true })
  await settled(page)
  await page.reload()
  await expect(paragraphs(page)).toHaveText(scene, { ignoreCase: true })
})

test('a tab that is closed in mid-sentence loses no letter', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Night Ferry')
  const text = 'Every letter is there once, however soon the tab is closed.'
  await page.keyboard.type(text)
  const address = page.url()
  // Closes right after the last key, without waiting for anything to settle and without running
  // beforeunload handlers. The new tab shares the browser context, and so its storage.
  await page.close({ runBeforeUnload: false })
  const again = await page.context().newPage()
  await again.goto(address)
  await expect(paragraphs(again)).toHaveText([text], { ignoreCase: true })
})
