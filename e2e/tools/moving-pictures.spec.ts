import { readFileSync } from 'node:fs'
import { expect, type Locator, type Page, test } from '@playwright/test'
import { pictureServer } from '#server/testing/picture-server'
import { OwnServer } from '../drafts/own-server'
import { invited, newScript, signUp } from '../people'
import { keys } from '../writer/writing'

test('what a note tells of is drawn there and moves, and whoever comes meanwhile sees that it will', async ({
  browser,
}) => {
  const models = await pictureServer()
  const [url, model] = [models.url, 'ferry']
  const own = new OwnServer({
    VELMORA_PICTURES_URL: url,
    VELMORA_PICTURES: model,
    VELMORA_VIDEOS_URL: url,
    VELMORA_VIDEOS: model,
  })
  await own.start()
  try {
    const ida = await signUp(browser, own.url)
    await newScript(ida, 'Low Water')
    await keys(ida, 'int. ferry - night', 'Enter', 'The ferry in the fog')
    // One press for each letter, so three presses select exactly "fog"; the letter itself isn't
    // used.
    for (const _letter of 'fog') await ida.keyboard.press('Shift+ArrowLeft')
    await ida.getByRole('button', { name: 'Turn into a note or a beat' }).click()
    await ida.getByRole('menuitem', { name: 'Turn into New Note' }).click()
    const note = (page: Page) => page.getByRole('region', { name: 'Note', exact: true })
    await keys(ida, 'Grey, and one lamp.')
    const drawn = await ida.evaluate(() =>
      Object.assign(document.createElement('canvas'), { width: 1024, height: 768 }).toDataURL('image/png'),
    )
    // A canvas gives a data URL, and only the part behind its comma is the base64 text that
    // b64_json carries.
    models.picture = { b64_json: drawn.split(',')[1]! }
    await ida.getByRole('button', { name: 'AI Image' }).click()
    const figure = (page: Page) => note(page).locator('figure')
    await expect(figure(ida).getByRole('img')).toHaveAttribute('alt', 'Grey, and one lamp.')
    // The assistant for words isn't there, and isn't offered.
    await expect(ida.getByRole('button', { name: 'Ask AI' })).toHaveCount(0)

    const widthOf = (what: Locator) => what.evaluate((element) => element.getBoundingClientRect().width)
    const width = await widthOf(figure(ida).getByRole('img'))
    expect(width).toBeLessThan(500)

    // This is set before the button is pressed, because the film must still be pending when the
    // second writer arrives and finds the button disabled.
    models.states = ['queued']
    models.film = readFileSync(new URL('../../src/page/public/films/100000001.webm', import.meta.url))
    const move = (page: Page) => figure(page).getByRole('button', { name: 'Generate video' })
    await figure(ida).hover()
    await move(ida).click()
    const sam = await invited(browser, own.url, ida)
    await sam.locator('.paragraph-link', { hasText: 'fog' }).click({ modifiers: ['ControlOrMeta'] })
    await expect(move(sam)).toBeDisabled()
    models.states = ['completed']
    for (const page of [ida, sam]) {
      const film = figure(page).locator('video')
      await expect(film).toBeVisible()
      // A readyState above 0 means the browser has read the film's metadata, so an element with an
      // unusable source doesn't pass. Loading takes time, hence the poll.
      await expect.poll(() => film.evaluate((element: HTMLVideoElement) => element.readyState)).toBeGreaterThan(0)
      expect(await widthOf(film)).toBe(width)
    }
  } finally {
    // This runs after a failed expectation too, so neither server outlives the test.
    await own.stop('SIGTERM')
    models.close()
  }
})
