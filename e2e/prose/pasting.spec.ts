/*
 * Pastes a page built by hand and checks which kind of paragraph each piece becomes. The clipboard
 * offers plain text as well, but headings, bold and pictures can come only from the HTML.
 */
import { expect } from '@playwright/test'
import { ofKind, test } from './writer'

test('a page pasted into prose keeps its headings, lists, marks and pictures', async ({ document: page }) => {
  await page.locator('#page-text-area .paragraph').first().click()
  await page.evaluate(() => {
    // The width of 40 is looked for again in the pasted picture, which shows that its pixels
    // arrived.
    const canvas = Object.assign(document.createElement('canvas'), { width: 40, height: 20 })
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/plain', 'The sea\n\nIt is cold.\n\nLamp\n\nOil')
    clipboardData.setData(
      'text/html',
      `<h1>The sea</h1><p>It is <b>cold</b>.<a href="#n1" name="r1">[1]</a></p><img src="${canvas.toDataURL()}" alt="The sea">` +
        '<ul><li>Lamp</li><li>Oil</li></ul><img src="file:///C:/sea.png">' +
        "<h2><b>1. The Gauge</b></h2><p>#</p><p>12) Next</p><p>1904. It didn't cost $5.</p>" +
        '<table><tr><td><p>Ines</p></td><td>31</td></tr></table>' +
        '<hr width="33%"><div><p><a href="#r1" name="n1">[1]</a> By <i>a</i> day.</p></div>',
    )
    const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
    // The event goes to whatever has the focus, hence the click into the first paragraph before.
    document.activeElement?.dispatchEvent(paste)
  })
  await expect(ofKind(page, 'heading-1')).toHaveText('The sea')
  await expect(ofKind(page, 'heading-2')).toHaveText('1. The Gauge')
  // Empty paragraphs are left out. “#”, “12) Next” and “1904.” must stay plain text although they
  // resemble markers, and the two table cells share one paragraph.
  await expect(ofKind(page, 'general').filter({ hasText: /\S/ })).toHaveText(
    ['It is cold.', '#', '12) Next', "1904. It didn't cost $5.", 'Ines\t31'],
    { useInnerText: true },
  )
  await expect(ofKind(page, 'general').locator('b, strong, .b')).toHaveText('cold')
  // The 1 is the number of the note; its link back to the text is gone.
  await expect(page.getByRole('list', { name: 'Footnotes' })).toHaveText('1By a day.')
  await expect(ofKind(page, 'list')).toHaveText(['Lamp', 'Oil'])
  const picture = page.getByRole('img', { name: 'The sea' })
  await expect(picture).toBeVisible()
  expect(await picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(40)
  // Two pictures are pasted, and one failure is expected: the data URL loads, the file address
  // does not.
  await expect(page.getByText('Upload failed')).toHaveCount(1)
})
