/*
 * Cuts, copies and pastes in the editor and compares the script's paragraphs with what should have
 * come of it. Two ways lead in: real key presses, which use the browser's own clipboard, and
 * `paste`, which hands made-up clipboard data to the focused element. Each test starts from the
 * same five-paragraph scene, places the caret or a selection with `focus`, and then polls
 * `written` or `marked`, since edits reach the document some time after the keys. A paste goes to
 * whatever has focus, so focus has to be right first.
 */
import { expect, type Page, test } from '@playwright/test'
import { event } from '#page/core/types'
import { send } from '../send'
import { openScene, orderOf, paragraphText, scene, sceneAsWritten, written } from './sheet'

test.beforeEach(({ page }) => openScene(page))

/**
 * Sets the selection by an event and not by a click, so it is exact to the letter: with `length` 0
 * it is a caret at `offset`, otherwise that many letters from there on are selected.
 */
const focus = (page: Page, index: number, offset: number, length = 0) =>
  send(page, event('focus-paragraph', { paragraphId: scene[index]!.id, offset, length }))

/** What another program has put on the clipboard. */
const paste = (page: Page, data: Record<string, string>) =>
  page.evaluate((types) => {
    // The browser inserts nothing by itself for a paste event made by script, so whatever appears
    // in the sheet was put there by the page's own handler.
    const clipboardData = new DataTransfer()
    for (const [type, value] of Object.entries(types)) clipboardData.setData(type, value)
    document.activeElement?.dispatchEvent(
      new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
    )
  }, data)

test('paragraphs are cut and pasted as what they are, and keep their ids', async ({ page }) => {
  await focus(page, 1, 0)
  for (let step = 0; step < 2; step++) await page.keyboard.press('Shift+ArrowDown')
  await page.keyboard.press('Shift+ArrowRight')
  await page.keyboard.press('Shift+ArrowLeft')
  await page.keyboard.press('Control+X')
  await expect.poll(() => written(page).then((all) => all.length)).toBeLessThan(5)
  const left = await written(page)
  // Offset 10 is the end of the last paragraph. Pasted paragraphs therefore follow the existing
  // ones without splitting a line, which is why the checks here can compare the part in front
  // unchanged.
  await focus(page, 4, 10)
  await page.keyboard.press('Control+V')
  await expect.poll(() => written(page).then((all) => all.length)).toBeGreaterThan(left.length)
  const all = await written(page)
  expect(all.slice(0, left.length)).toEqual(left)
  // One line with this text, and of kind action, shows that the cut paragraph came back once and
  // kept its kind. The next check finds its old id in the script again.
  expect([...all].sort().filter((line) => line.endsWith('Rain falls.'))).toEqual(['action: Rain falls.'])
  expect(await orderOf(page)).toContain(scene[1]!.id)
})

test('lines that are cut from the end of the one above come back without an empty one', async ({ page }) => {
  // Offset 11 is the end of the fourth paragraph, so the selection holds a paragraph break and
  // then the whole fifth paragraph. The cut leaves four paragraphs; pasting at the same place must
  // use the break once, or an empty line would stand in between.
  await focus(page, 3, 11)
  await page.keyboard.press('Shift+ArrowDown')
  await page.keyboard.press('Shift+End')
  await page.keyboard.press('Control+X')
  await expect.poll(() => written(page)).toEqual(sceneAsWritten.slice(0, 4))
  await page.keyboard.press('Control+V')
  await expect.poll(() => written(page)).toEqual(sceneAsWritten)
})

test('copies get ids of their own', async ({ page }) => {
  await focus(page, 0, 0)
  await page.keyboard.press('Control+A')
  await page.keyboard.press('Control+C')
  await focus(page, 4, 10)
  await page.keyboard.press('Control+V')
  await expect.poll(() => written(page)).toEqual([...sceneAsWritten, ...sceneAsWritten])
  // Five originals and five copies need ten different ids. Had the copies kept theirs, as cut
  // paragraphs do, the set would hold five.
  expect(new Set(await orderOf(page)).size).toBe(10)
})

test('text of several lines becomes paragraphs of the right kinds', async ({ page }) => {
  await focus(page, 4, 10)
  // The seven lines become four paragraphs: blank lines give none, the no-break space becomes a
  // plain one and the soft hyphen in "Hello" disappears. "TOMAS" becomes a character, and so the
  // line behind it dialogue.
  await paste(page, { 'text/plain': 'EXT. HARBOUR - DAY\r\n\r\nGulls\u00a0scatter.\r\n\r\nTOMAS\r\nHe\u00adllo.\r\n' })
  await expect
    .poll(() => written(page).then((all) => all.slice(5)))
    .toEqual(['scene: EXT. HARBOUR - DAY', 'action: Gulls scatter.', 'character: TOMAS', 'dialogue: Hello.'])
})

/** As `written`, with what is marked in brackets and its marks. */
const marked = (page: Page) =>
  page.evaluate(() => {
    // Each range is cut out of the text by its start and end and written with its link, or else
    // with the names of its marks. A bold "hard" reads `[hard](b)`; two marks on one range would
    // be joined by a comma.
    const { document } = window.system.db
    return (document?.order ?? []).map((id) => {
      const { kind, content } = document!.paragraphs[id]!
      const marks = (content?.ranges ?? []).map(
        ({ start, end, attrs }) => `[${content?.text.slice(start, end)}](${attrs.link ?? Object.keys(attrs)})`,
      )
      return [`${kind}: ${content?.text}`, ...marks].join(' ')
    })
  })

/**
 * Shaped like a word processor's clipboard: a style sheet, empty `o:p` elements and a font on a
 * span, none of which may leave a trace. The line break in front of "kettle" is mere white space
 * in HTML and has to arrive as a space.
 */
const fromWord = `<html xmlns:o="urn:schemas-microsoft-com:office:office"><head><style>p.MsoNormal {margin:0cm}</style></head>
<body><!--StartFragment--><p class=MsoNormal><b><span style='font-family:"Courier New"'>INT. KITCHEN – NIGHT<o:p></o:p></span></b></p>
<p class=MsoNormal>Mara <i>stares</i> at the\n<u>kettle</u>.<o:p></o:p></p><p class=MsoNormal>MARA<o:p></o:p></p>
<p class=MsoNormal>It’s <a href="https://example.org/late">late</a>.<o:p></o:p></p><!--EndFragment--></body></html>`

test('text from a word processor keeps its marks and gets the right elements', async ({ page }) => {
  await focus(page, 4, 10)
  // Plain text is on the clipboard too, as programs usually put it there. It carries no marks, so
  // the ranges expected below can come only from the HTML.
  const text = 'INT. KITCHEN – NIGHT\r\nMara stares at the kettle.\r\nMARA\r\nIt’s late.\r\n'
  await paste(page, { 'text/plain': text, 'text/html': fromWord })
  await expect
    .poll(() => marked(page).then((all) => all.slice(5)))
    .toEqual([
      'scene: INT. KITCHEN – NIGHT [INT. KITCHEN – NIGHT](b)',
      'action: Mara stares at the kettle. [stares](i) [kettle](u)',
      'character: MARA',
      'dialogue: It’s late. [late](https://example.org/late)',
    ])
})

test('a piece of a web page keeps its marks within a line, and only links that may be opened', async ({ page }) => {
  // Offset 5 lies between "Rain " and "falls.", so the piece has to stay inside the line. The bold
  // given by a font weight counts as `b`, and "there" keeps its letters but gets no link.
  await focus(page, 1, 5)
  await paste(page, {
    'text/plain': 'hard and cold, see here or there, ',
    'text/html':
      '<span style="font-weight:700">hard</span> and <i>cold</i>, see <a href="https://example.org/">here</a> or ' +
      '<a href="javascript:alert(1)">there</a>, ',
  })
  await expect
    .poll(() => marked(page).then((all) => all[1]))
    .toBe('action: Rain hard and cold, see here or there, falls. [hard](b) [cold](i) [here](https://example.org/)')
})

test('a speech from a PDF is one paragraph, though its lines end where the column did', async ({ page }) => {
  await focus(page, 4, 10)
  // The break behind "You owe me" ends no sentence and becomes a space, whereas the one behind
  // "MARA" still parts the name from the speech.
  await paste(page, { 'text/plain': 'MARA\r\nTwelve. Thirteen. You owe me\r\na song.' })
  await expect
    .poll(() => written(page).then((all) => all.slice(5)))
    .toEqual(['character: MARA', 'dialogue: Twelve. Thirteen. You owe me a song.'])
})

test('an address links the selected words, a sentence with one replaces them', async ({ page }) => {
  await focus(page, 1, 0, 4)
  // `paste` dispatches to the focused element, so it has to wait until the event above has moved
  // the focus there.
  await expect(paragraphText(page, scene[1]!.id)).toBeFocused()
  await paste(page, { 'text/plain': 'https://example.org/rain ' })
  await expect(paragraphText(page, scene[1]!.id).locator('a')).toHaveText('Rain')
  // Five letters from offset 5 are "falls"; the full stop at offset 10 isn't selected and ends up
  // behind the pasted sentence.
  await focus(page, 1, 5, 5)
  await paste(page, { 'text/plain': 'https://example.org is down' })
  await expect.poll(() => written(page).then((all) => all[1])).toBe('action: Rain https://example.org is down.')
})

test('damaged paragraphs are refused with a notice, and their text is kept', async ({ page }) => {
  await focus(page, 1, 11)
  await expect(paragraphText(page, scene[1]!.id)).toBeFocused()
  // The editor's own format comes with plain text beside it. As the paragraphs in it are unusable,
  // " Hard." is inserted at offset 11, the end of "Rain falls.".
  await paste(page, { 'application/velmora': '["^ ","~:paragraphs",[{"evil":1}]]', 'text/plain': ' Hard.' })
  await expect(page.getByText('What was copied is damaged. Its text was pasted.')).toBeVisible()
  expect((await written(page))[1]).toBe('action: Rain falls. Hard.')
})

test('a long script is pasted in one go, and whoever types on does so behind it, in sight', async ({ page }) => {
  await focus(page, 4, 10)
  await expect(paragraphText(page, scene[4]!.id)).toBeFocused()
  // Left without `await` on purpose of order: the observer has to be watching while the paste
  // happens. The promise resolves after three seconds and is read at the end of the test.
  const most = page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        let most = 0
        const seen = new MutationObserver(() => {
          most = Math.max(most, document.querySelectorAll('.paragraph').length)
        })
        seen.observe(document.body, { childList: true, subtree: true })
        setTimeout(() => resolve(most), 3000)
      }),
  )
  // 700 scenes of two paragraphs make 1400, yet fewer than 300 paragraph elements may be in the
  // page at any count, so the bulk of them must not be drawn.
  const scenes = Array.from({ length: 700 }, (_, place) => `INT. ROOM ${place} - DAY\n\nShe looks around.\n\n`)
  await paste(page, { 'text/plain': scenes.join('') })
  // Typed straight after the paste with no wait, so these letters must find the caret already
  // behind the last pasted paragraph.
  await page.keyboard.type(' Nobody.')
  const last = page.locator('.paragraph').last()
  await expect(last).toHaveText('She looks around. Nobody.')
  await expect(last).toBeInViewport()
  expect(await most).toBeLessThan(300)
})

test('what no paragraph could hold is refused, and nothing is lost', async ({ page }) => {
  await focus(page, 1, 0, 4)
  await expect(paragraphText(page, scene[1]!.id)).toBeFocused()
  // Nine letters 200,000 times over make one line of 1.8 million. "Rain" is selected at that
  // moment and has to survive, so the refusal must come before the selection is deleted.
  await paste(page, { 'text/plain': 'word and '.repeat(200_000) })
  await expect(page.getByText('too long for a single one')).toBeVisible()
  expect(await written(page)).toEqual(sceneAsWritten)
})
