/*
 * Types scripts as a writer would and checks the text and kind of the paragraphs that come out,
 * along with the caret, menus, suggestions and notices. Most tests feed a list of words and key
 * names to keys and then poll written until the script has settled. The sheet starts empty or with
 * the short scene, and later steps build on the lines that earlier ones left. The last test sends
 * its input through inOneGo instead, which doesn't wait for the page between two presses.
 */
import { expect, type Page, test } from '@playwright/test'
import { event } from '#page/core/types'
import { send } from '../send'
import { caret, openScene, openSheet, orderOf, paragraphText, scene, written } from './sheet'

/** Words are typed, names of keys pressed. */
async function keys(page: Page, ...sequence: string[]) {
  for (const item of sequence) {
    // A capital followed by small letters counts as a key, as does a single character behind a
    // modifier: "Enter" and "Control+z" are pressed. "X" and "Rain." are typed, the one for want
    // of a small letter, the other for its full stop. A bare word such as "Rain" would be taken
    // for a key.
    if (/^((Shift|Control)\+)?([A-Z][a-z]+[A-Za-z]*|(?<=\+).)$/.test(item)) await page.keyboard.press(item)
    else await page.keyboard.type(item)
  }
}

test('a scene is typed by keyboard alone', async ({ page }) => {
  await openSheet(page)
  await page.locator('.paragraph-text').click()
  await keys(page, 'int. lighthouse - night', 'Enter', 'rain against the glass.', 'Enter', 'Tab', 'mara', 'Enter')
  // The bracket is opened but not closed here: the page adds the other half, and Enter leads past
  // it to the speech.
  await keys(page, '(quietly', 'Enter', 'who is there?', 'Enter', 'jonas', 'Enter', 'nobody.', 'Enter', 'Escape')
  // On the line after a speech, Escape and then Tab lead to an action.
  await keys(page, 'Tab', 'she laughs.')
  await expect
    .poll(() => written(page))
    .toEqual([
      'scene: Int. Lighthouse - night',
      'action: Rain against the glass.',
      'character: Mara',
      'parens: (quietly)',
      'dialogue: Who is there?',
      'character: Jonas',
      'dialogue: Nobody.',
      'action: She laughs.',
    ])
})

test('undo takes the line that came with an offered name back before the name', async ({ page }) => {
  await openSheet(page)
  await page.locator('.paragraph-text').click()
  // The single m and Enter take the offered name. It comes as "MARA" in capitals, which tells it
  // from the typed "Mara", and brings an empty speech with it.
  await keys(page, 'int. hall', 'Enter', 'Tab', 'mara', 'Enter', 'yes.', 'Enter', 'm', 'Enter')
  const before = ['scene: Int. Hall', 'character: Mara', 'dialogue: Yes.', 'character: MARA']
  await expect.poll(() => written(page)).toEqual([...before, 'dialogue: '])
  await send(page, event('undo'))
  // One undo removes just that empty speech. The name stays complete and doesn't shrink to the
  // typed m.
  await expect.poll(() => written(page)).toEqual(before)
})

test('what is written whole is never replaced, and a caret that comes by is offered nothing', async ({ page }) => {
  await openSheet(page)
  // Each shorter text is also the beginning of another or close to one that is offered, as ANN is
  // of ANNABEL.
  const texts = {
    scene: ['INT. HALL - DAY', 'EXT. PIER - DAY (FLASHBACK)'],
    character: ['ANN', 'ANNABEL'],
  }
  // The text in small letters serves as the id, so the loop below can name its paragraphs
  // directly.
  const paragraphs = Object.entries(texts).flatMap(([kind, texts]) =>
    texts.map((text) => ({ id: text.toLowerCase(), kind, content: { text } })),
  )
  await send(page, event('insert-paragraphs-after', { paragraphs, noFocus: true }))
  const list = page.getByRole('listbox', { name: 'Suggestions' })
  const standing = paragraphs.map(({ kind, content }) => `${kind}: ${content.text}`)
  // The scene heading comes last on purpose: the caret is left at its end, where the next Enter
  // adds a line.
  for (const id of ['ann', 'int. hall - day']) {
    await paragraphText(page, id).click()
    await keys(page, 'End', 'ArrowDown', 'ArrowUp', 'End')
    await expect(list).toHaveCount(0)
  }
  await keys(page, 'Enter')
  await expect.poll(async () => (await written(page)).slice(0, 3)).toEqual([standing[0], 'action: ', standing[1]])

  await keys(page, 'Tab', 'an')
  await expect(list.getByRole('option')).toHaveText(['ANN', 'ANNABEL'])
  // "ann" is a whole name and stays as typed although ANNABEL would fit as well; "anna" is none
  // and is completed to ANNABEL.
  await keys(page, 'n', 'Enter', 'yes.', 'Enter', 'anna', 'Enter', 'no.', 'Enter', 'Escape')
  // Index 5 is the line after the second speech: heading, name, speech, name and speech stand at 0
  // to 4.
  await send(page, event('change-element', { paragraphId: (await orderOf(page))[5]!, kind: 'scene' }))
  // The heading equals a known one except for its capitals, and it too keeps the form in which it
  // was typed.
  await keys(page, 'int. hall - day', 'Enter', 'Rain.')
  await expect
    .poll(async () => (await written(page)).slice(1, 7))
    .toEqual([
      'character: Ann',
      'dialogue: Yes.',
      'character: ANNABEL',
      'dialogue: No.',
      'scene: Int. Hall - day',
      'action: Rain.',
    ])
})

test('undo takes a bracket back with all that it brought', async ({ page }) => {
  await openSheet(page)
  await page.locator('.paragraph-text').click()
  await keys(page, 'int. hall', 'Enter', 'Tab', 'mara', 'Enter', '(')
  const before = ['scene: Int. Hall', 'character: Mara']
  await expect.poll(() => written(page)).toEqual([...before, 'parens: ()'])
  await send(page, event('undo'))
  // The line was a speech before the bracket made it a parens, so one undo takes back both
  // brackets and the change of kind.
  await expect.poll(() => written(page)).toEqual([...before, 'dialogue: '])
})

test('two brackets close by themselves, also for somebody who closes them', async ({ page }) => {
  await openSheet(page)
  await page.locator('.paragraph-text').click()
  await keys(page, 'int. hall', 'Enter', 'the sea ((')
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: The sea (())'])
  // The brackets typed here pass over those already there instead of adding more, and "(once)"
  // likewise ends with a single one.
  await keys(page, 'louder)) wakes her (once).')
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: The sea ((louder)) wakes her (once).'])
})

test('Enter on an empty line asks what it should become', async ({ page }) => {
  await openSheet(page)
  await page.locator('.paragraph-text').click()
  await keys(page, 'Enter')
  await expect(page.getByRole('listbox', { name: 'Choose element' })).toBeVisible()
  // The letter picks the transition in the menu and Enter confirms it. Neither leaves a trace in
  // the text, and no second line appears.
  await keys(page, 't', 'Enter', 'cut to:')
  await expect.poll(() => written(page)).toEqual(['transition: Cut to:'])
})

test('a sentence may begin with the letter of an element, and a marked letter goes with Backspace', async ({
  page,
}) => {
  await openSheet(page)
  await page.locator('.paragraph-text').click()
  // The second Enter opens the menu on the empty line. There t marks an entry, but the h after it
  // turns both into text. The s is marked too, and Backspace drops it, so the last line begins
  // with "a".
  await keys(page, 'int. hall', 'Enter', 'Enter', 'the door opens.', 'Enter', 'Enter', 's', 'Backspace', 'a cat.')
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: The door opens.', 'action: A cat.'])
})

test('Backspace takes back what was typed, and Shift and Tab stay in the text', async ({ page }) => {
  await openScene(page)
  const spoken = scene[3]!
  await paragraphText(page, spoken.id).click()
  // Shift+Tab changes neither the text nor the kind. Backspace removes the capital W altogether,
  // and the o that follows gets a capital of its own.
  await keys(page, 'End', 'Shift+Tab', ' w', 'Backspace', 'ok')
  await expect.poll(async () => (await written(page))[3]).toBe('dialogue: It is late. Ok')
})

test('a capital that nobody wants goes, and the letter stays as it is typed', async ({ page }) => {
  await openScene(page)
  await paragraphText(page, scene[3]!.id).click()
  const back = Array<string>(5).fill('ArrowLeft')
  // Two ways to refuse a capital. Control+z turns the C back into c and keeps the letter. After
  // "a.m. " the A is removed with Backspace, and the same letter typed again stays small.
  await keys(page, 'End', ' c', 'Control+z', 'ould leave at 6 a.m. a', 'Backspace', 'and call. iPhone', ...back)
  await expect
    .poll(async () => (await written(page))[3])
    .toBe('dialogue: It is late. could leave at 6 a.m. and call. IPhone')
  // Five steps back from the end of "IPhone" stand behind the I. It is removed and typed again as
  // i, which stays. At the end s is followed by another letter, t, so that one does get its
  // capital.
  await keys(page, 'Backspace', 'i', 'End', '. s', 'Backspace', 'the end')
  await expect
    .poll(async () => (await written(page))[3])
    .toBe('dialogue: It is late. could leave at 6 a.m. and call. iPhone. The end')
})

test('what the menu of an empty line does not know is typed, and shortcuts stay what they are', async ({ page }) => {
  await openSheet(page)
  await page.locator('.paragraph-text').click()
  const menu = page.getByRole('listbox', { name: 'Choose element' })
  await keys(page, 'Enter')
  await expect(menu).toBeVisible()
  // A shortcut closes the menu, and its letter doesn't get into the line.
  await page.keyboard.press('Control+c')
  await expect(menu).toBeHidden()
  // No entry begins with w, so the word becomes text and the line keeps its kind, a scene.
  await keys(page, 'Enter', 'walter')
  await expect.poll(() => written(page)).toEqual(['scene: Walter'])
})

test('whoever leaves an empty line that asks goes on elsewhere', async ({ page }) => {
  await openSheet(page)
  await page.locator('.paragraph-text').click()
  await keys(page, 'int. hall', 'Enter', 'Enter')
  const menu = page.getByRole('listbox', { name: 'Choose element' })
  await expect(menu).toBeVisible()
  // The last line is the empty one that asks, so a click on the line itself closes the menu too,
  // and Enter can open it again.
  await page.locator('.paragraph-text').last().click()
  await expect(menu).toBeHidden()
  await keys(page, 'Enter')
  await expect(menu).toBeVisible()
  await page.locator('.paragraph-text').first().click()
  await expect(menu).toBeHidden()
  await keys(page, 'End', 'Enter', 'rain.')
  // The empty line stays behind as it was, and the new action comes in before it.
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: Rain.', 'action: '])
})

test('Enter cuts a paragraph in two, Backspace and Delete join them again', async ({ page }) => {
  await openSheet(page)
  await page.locator('.paragraph-text').click()
  await keys(page, 'int. hall', 'Enter', 'one two')
  // Three steps back from the end of "One two" leave the caret at offset 4, behind the blank,
  // which stays with the first half.
  await keys(page, 'ArrowLeft', 'ArrowLeft', 'ArrowLeft', 'Enter')
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: One ', 'action: two'])
  expect(await caret(page)).toEqual([2, 0])
  await keys(page, 'Backspace')
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: One two'])
  // The letter shows where the caret went: to the seam between the joined halves.
  await keys(page, 'X')
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: One Xtwo'])
  await keys(page, 'Home', 'Backspace')
  // Joined to the heading, the text takes on its kind, and no blank is added.
  await expect.poll(() => written(page)).toEqual(['scene: Int. HallOne Xtwo'])
  await send(page, event('undo'))
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: One Xtwo'])
})

test('the caret goes through paragraphs as through one text and keeps its column', async ({ page }) => {
  await openSheet(page, 3)
  const [, second] = await orderOf(page)
  const text = paragraphText(page, second!)
  const box = (await text.boundingBox())!
  await page.mouse.click(box.x + 300, box.y + 5)
  // The offset is taken from the page after the click, so the test needn't know which letter lies
  // 300 pixels in.
  const [, column] = await caret(page)
  await keys(page, 'ArrowUp')
  await expect.poll(() => caret(page).then(([place]) => place)).toBe(0)
  await keys(page, 'ArrowDown')
  // The way up and down must return to the same offset, even if the line above is shorter.
  await expect.poll(() => caret(page)).toEqual([1, column])
  await keys(page, 'Home', 'ArrowLeft')
  await expect.poll(() => caret(page).then(([place]) => place)).toBe(0)
  await keys(page, 'ArrowRight')
  await expect.poll(() => caret(page)).toEqual([1, 0])
})

test('a click puts the caret where it points, and nothing moves when the text becomes a field', async ({ page }) => {
  await openSheet(page, 3)
  const ids = await orderOf(page)
  for (const id of ids.slice(0, 12)) {
    const text = paragraphText(page, id)
    const boxes = () =>
      text.evaluate((element) => {
        const range = document.createRange()
        range.selectNodeContents(element)
        // The boxes are measured from the window, so a scroll caused by the click would show as
        // well as a change in the text.
        return [...range.getClientRects()].map(({ x, y, width, height }) => [x, y, width, height].map(Math.round))
      })
    const before = await boxes()
    const box = (await text.boundingBox())!
    await page.mouse.click(box.x + 31, box.y + 5)
    await expect(text).toBeFocused()
    expect(await boxes()).toEqual(before)
    const x = await page.evaluate(() => getSelection()!.getRangeAt(0).getBoundingClientRect().x)
    // The caret stands between letters, so it can miss the point by up to about half a letter.
    expect(Math.abs(x - (box.x + 31)), await text.innerText()).toBeLessThan(5)
  }
})

test('a word is selected by a double click, a span by dragging', async ({ page }) => {
  await openSheet(page, 3)
  const [, second] = await orderOf(page)
  const text = paragraphText(page, second!)
  const box = (await text.boundingBox())!
  await page.mouse.dblclick(box.x + 5, box.y + 5)
  const selected = () => page.evaluate(() => String(getSelection()))
  const words = (await text.textContent())!
  // A double click may take the blank behind the word along, hence the trim.
  expect((await selected()).trim()).toBe(/^[\p{L}]+/u.exec(words)![0])
  // Moves the caret to another paragraph, so that the drag begins in a text that isn't being
  // edited.
  await page.locator('.paragraph-text').nth(4).click()
  await page.mouse.move(box.x + 1, box.y + 5)
  await page.mouse.down()
  await page.mouse.move(box.x + 60, box.y + 5)
  await page.mouse.move(box.x + 90, box.y + 5)
  await page.mouse.up()
  // From 1 to 90 pixels at about 8.8 a letter makes ten letters.
  expect(await selected()).toBe(words.slice(0, 10))
})

test('the script asks once, when the writer rests, whether to mark who goes on speaking', async ({ page }) => {
  await openSheet(page)
  await page.locator('.paragraph-text').click()
  await keys(
    page,
    'Enter',
    'c',
    'Enter',
    'mara',
    'Enter',
    'who is there?',
    'Enter',
    'Escape',
    'Tab',
    'she listens.',
    'Enter',
  )
  // The name is picked from the suggestions.
  await keys(page, 'Tab', 'm', 'Enter', 'nobody, ')
  const question = page.getByRole('region', { name: 'Notices' })
  // Nothing is typed while this waits, as the question comes when the writer pauses.
  await expect(question).toContainText("add CONT'D automatically")
  await keys(page, 'then.')
  await question.getByRole('button', { name: 'Yes' }).click()
  await expect(question).not.toContainText("add CONT'D automatically")
  // The text isn't clicked again: after the answer the keys must still reach the speech, at the
  // place where it was left.
  await keys(page, ' good.')
  await expect
    .poll(async () => (await written(page)).slice(-2))
    .toEqual(['character: MARA', 'dialogue: Nobody, then. Good.'])
  // The stored name above is plain "MARA"; this looks at what is drawn in that paragraph.
  await expect(page.locator('.paragraph').nth(-2)).toContainText(/mara/i)
})

test('an edit that nobody can be told of goes back, and the writer can still have its text', async ({ page }) => {
  await openScene(page)
  const [, rain] = await orderOf(page)
  await paragraphText(page, rain!).click()
  await page.keyboard.press('End')
  await page.evaluate((id) => {
    const field = window.system.components.fields.editor(id!)!
    const { onChange } = field.options
    const refuse = () => {
      // The real handler is put back before the error is thrown, so just the first edit fails and
      // the second goes through as usual.
      field.update({ onChange })
      throw new Error('refused')
    }
    field.update({ onChange: refuse })
  }, rain)
  await keys(page, '!', '?')
  // The refused "!" is gone from the script and, as checked next, from the field; "?" stands where
  // it would have stood without it.
  await expect.poll(async () => (await written(page))[1]).toBe('action: Rain falls.?')
  await expect(paragraphText(page, rain!)).toHaveText('Rain falls.?')
  const lost = await page.evaluate(() =>
    Object.values(window.system.db.ui.toasts ?? {}).map(({ action }) => action?.event),
  )
  // The notice carries the text as it was with the refused letter, ready to be copied.
  expect(lost).toEqual([['copy-text', { text: 'Rain falls.!' }]])
})

test('with Ctrl a press on a link to another paragraph leads there', async ({ page }) => {
  await openScene(page)
  const [, rain, , speech] = await orderOf(page)
  // Links the first four characters, "Rain", to the speech and leaves the text as it is.
  const textOps = [{ pos: 0, retain: 4, attrs: { 'paragraph-link': speech! } }]
  await send(page, event('change-content', { id: rain!, textOps }))
  const link = page.locator('.paragraph-link')
  await link.click()
  // Without Ctrl the press just puts the caret into the linked text, in paragraph 1.
  await expect.poll(async () => (await caret(page))[0]).toBe(1)
  await link.click({ modifiers: ['Control'] })
  await expect.poll(() => caret(page)).toEqual([3, 0])
})

/** Sends presses without waiting for the page, as hands do. */
async function inOneGo(
  page: Page,
  hurry: (act: { click: (x: number, y: number) => void; type: (text: string) => void }) => void,
) {
  // A session of the browser's debugging protocol, which exists in Chromium alone. It takes
  // commands without waiting for the answer to the one before.
  const browser = await page.context().newCDPSession(page)
  await browser.send('Emulation.setCPUThrottlingRate', { rate: 10 })
  // The promises are collected, not awaited one by one: the order of sending is kept, but no press
  // waits until the page has dealt with the last.
  const sent: Promise<unknown>[] = []
  hurry({
    click: (x, y) => {
      const at = { x, y, button: 'left', clickCount: 1 } as const
      sent.push(browser.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...at }))
      sent.push(browser.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...at }))
    },
    type: (text) => {
      for (const letter of text) {
        // Enter needs its key code and a carriage return as its text; for letters the character
        // serves as both key and text.
        const key =
          letter === '\n' ? { key: 'Enter', windowsVirtualKeyCode: 13, text: '\r' } : { key: letter, text: letter }
        sent.push(browser.send('Input.dispatchKeyEvent', { type: 'keyDown', ...key }))
        sent.push(browser.send('Input.dispatchKeyEvent', { type: 'keyUp', key: key.key }))
      }
    },
  })
  await Promise.all(sent)
  // Back to full speed once the presses are answered; the page may still be catching up, so the
  // caller polls.
  await browser.send('Emulation.setCPUThrottlingRate', { rate: 1 })
}

test('on a slow machine every letter stands where it was meant, however soon it follows a click or Enter', async ({
  page,
}) => {
  await openScene(page)
  const texts = page.locator('.paragraph-text .field-text')
  const ends = await texts.evaluateAll((all) =>
    all.map((text) => {
      const range = document.createRange()
      range.selectNodeContents(text)
      const { right, top } = range.getBoundingClientRect()
      // A point just inside the right edge of the text, so that a click there puts the caret at
      // its end.
      return [right - 1, top + 6] as const
    }),
  )
  await inOneGo(page, ({ click, type }) => {
    // The points were measured before anything was typed. The text with line breaks therefore
    // comes last: the paragraphs it adds can't move a line that is still to be clicked.
    for (const [place, text] of [
      [1, ' It is cold.'],
      [3, ' Come in.'],
      [0, 'way'],
      [4, ' He sits.\nthe door closes.\nsilence.'],
    ] as const) {
      click(...ends[place]!)
      type(text)
    }
  })
  // Five paragraphs become seven. A letter that ran ahead of its click or Enter would show up at
  // the end of the wrong line.
  await expect
    .poll(() => written(page))
    .toEqual([
      'scene: Int. Hallway',
      'action: Rain falls. It is cold.',
      'character: Ines',
      'dialogue: It is late. Come in.',
      'action: She waits. He sits.',
      'action: The door closes.',
      'action: Silence.',
    ])
})
