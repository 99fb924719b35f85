/*
 * Follows comments and chats between pages that have the same script open, and checks on each page
 * what the other one did. Most steps go through the keyboard, so they depend on where the focus
 * is: a thread or comment field must be there before anything is typed for it, and gone before
 * typing goes on in the script. The helpers at the top read the marked words, open a thread once
 * its answer field has the focus, and select words by counting letters.
 */
import { expect, type Locator, type Page, test } from '@playwright/test'
import { event } from '#page/core/types'
import { invited, newScript, paragraphs, settled, signUp } from '../people'
import { keys } from '../writer/writing'

/** What is marked as commented on, each with its paragraph's first word. */
const marked = (page: Page) =>
  page.locator('#page-text-area .commented, #page-text-area .commented-now').evaluateAll((marks) =>
    marks
      // Somebody's caret may stand in the middle of a word.
      .map((mark, index) => {
        // A caret element without text may stand just before the mark, in which case the node in
        // front of it is taken instead. With a caret inside Weed, the marks "We" and "ed" follow
        // one another, and for "ed" this finds "We".
        const from = mark.previousSibling?.textContent ? mark.previousSibling : mark.previousSibling?.previousSibling
        // A mark that directly follows the one before it adds only its text, so "We" and "ed" join
        // into the single entry "Dawn.: Weed". Any other mark begins a new line with its
        // paragraph's first word. Splitting at the line breaks leaves an empty piece in front,
        // which slice(1) drops; without marks the result is therefore an empty list.
        if (index > 0 && from === marks[index - 1]) return mark.textContent
        return `\n${mark.closest('.paragraph')?.textContent?.trim().split(' ')[0]}: ${mark.textContent}`
      })
      .join('')
      .split('\n')
      .slice(1),
  )

const thread = (page: Page) => page.getByRole('region', { name: 'Comment thread' })

/** Until the answer has the keyboard, a typed space presses the marker again. */
async function openThread(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Open comment' }).click()
  await thread(page).locator('[contenteditable=true]:focus').waitFor()
}

/**
 * Works by counting from the start of the paragraph: "before" must be the exact text in front of
 * the words, as only its length is used. One arrow press is made for each letter, then one with
 * Shift for each letter of "words". With "A gauge. " and "Weed" that is nine steps and then four
 * selected letters; with empty "words" it leaves a bare caret.
 */
async function select(page: Page, paragraph: string, before: string, words: string): Promise<void> {
  await paragraphs(page).filter({ hasText: paragraph }).click()
  await page.keyboard.press('Control+Home')
  await paragraphs(page)
    .filter({ hasText: paragraph })
    .click({ position: { x: 1, y: 4 } })
  // The click near the top left corner has put the caret into the paragraph's first line, so Home
  // reaches the start of the paragraph and not that of a later wrapped line.
  await page.keyboard.press('Home')
  for (const _letter of before) await page.keyboard.press('ArrowRight')
  for (const _letter of words) await page.keyboard.press('Shift+ArrowRight')
}

test('one comments on a line while another rewrites it, and the comment keeps to its words', async ({
  browser,
  baseURL,
}) => {
  // Triples the time limit, as this test takes two people through many rounds of waiting for each
  // other.
  test.slow()
  const ida = await signUp(browser, baseURL!)
  await newScript(ida, 'Slack Water')
  await keys(ida, 'ext. harbour wall - dawn', 'Enter', 'A gauge. Weed up to the mark.', 'Enter', 'The phone rings.')
  const sam = await invited(browser, baseURL!, ida)

  await select(ida, 'gauge', 'A gauge. ', 'Weed')
  await ida.keyboard.press('Control+Alt+m')
  await ida.getByRole('region', { name: 'New comment' }).waitFor()
  await paragraphs(sam).filter({ hasText: 'gauge' }).click()
  await sam.keyboard.press('Home')
  // Both type at once: 23 letters at 40 ms take about 0.9 s, and 6 letters at 90 ms about 0.5 s.
  // The commented word thus moves six places to the right while its comment is still being
  // written.
  await Promise.all([
    ida.keyboard.type('Does it grow this high?', { delay: 40 }),
    sam.keyboard.type('Dawn. ', { delay: 90 }),
  ])
  await ida.keyboard.press('Enter')
  // Each page is polled by itself, since a change made on one reaches the other some time later.
  // The paragraph now begins with "Dawn.", while the mark still covers just "Weed".
  await expect.poll(() => marked(sam)).toEqual(['Dawn.: Weed'])
  await expect.poll(() => marked(ida)).toEqual(['Dawn.: Weed'])

  // Answered by the other, who goes on writing afterwards.
  await openThread(sam)
  await keys(sam, 'It does.', 'Enter')
  await expect(thread(ida)).toContainText('It does.')
  await sam.keyboard.press('Escape')
  await expect(thread(sam)).toHaveCount(0)

  // The line is cut before the words, and joined to the one above it.
  await select(sam, 'gauge', 'Dawn. A gauge. ', '')
  // The caret stands 15 letters in, right before "Weed", so Enter makes that word the first of a
  // new paragraph and the mark has to go with it. Undoing this joins the two lines again.
  await sam.keyboard.press('Enter')
  await expect.poll(() => marked(ida)).toEqual(['Weed: Weed'])
  await keys(sam, 'Control+z')
  await expect.poll(() => marked(ida)).toEqual(['Dawn.: Weed'])

  // Its words go and come back.
  await select(sam, 'gauge', 'Dawn. A gauge. ', 'Weed')
  await sam.keyboard.press('Backspace')
  // With its words deleted the comment has no mark, yet it stays in the list as one on deleted
  // text. After the undo the list gives its page again.
  await expect.poll(() => marked(ida)).toEqual([])
  await ida.getByRole('button', { name: 'Comments', exact: true }).click()
  const list = ida.getByRole('tabpanel', { name: 'Comments' })
  await expect(list).toContainText('deleted text')
  await keys(sam, 'Control+z')
  await expect(list).toContainText('p. 1')

  // Resolved it is out of the way, and can be found again.
  await settled(sam)
  // Once reloaded, the page holds nothing of the thread in memory, so opening it shows that the
  // comment and its anchor were kept.
  await ida.reload()
  await openThread(ida)
  await thread(ida).getByRole('button', { name: 'Resolve' }).click()
  await expect.poll(() => marked(sam)).toEqual([])
  await sam.getByRole('button', { name: 'Comments', exact: true }).click()
  await sam.getByRole('button', { name: 'Filters' }).click()
  await sam.getByRole('checkbox', { name: 'Include resolved comments' }).click()
  await expect(sam.getByRole('tabpanel', { name: 'Comments' })).toContainText('Does it grow this high?')
})

test('comments are written, called out and stepped through by keyboard', async ({ browser, baseURL }) => {
  const ida = await signUp(browser, baseURL!)
  await newScript(ida, 'Tide Office')
  await keys(ida, 'int. tide office - day', 'Enter', 'One room.', 'Enter', 'One window.')
  const sam = await invited(browser, baseURL!, ida)
  await paragraphs(ida).filter({ hasText: 'One window.' }).click()
  await keys(ida, 'Control+Alt+m')
  await ida.getByRole('region', { name: 'New comment' }).waitFor()
  // The list of people filters while one writes on.
  await keys(ida, 'Only one, @sa', 'Enter', '?', 'Enter')
  await expect(thread(ida)).toContainText(/Only one, @Sam/)
  // Escape has to give the keyboard back to the script, behind the words that stood there;
  // otherwise " Closed." would not end up in the paragraph.
  await keys(ida, 'Escape', ' Closed.')
  await expect(paragraphs(ida).last()).toHaveText('One window. Closed.')
  await keys(ida, 'ArrowUp', 'Control+Alt+m')
  await ida.getByRole('region', { name: 'New comment' }).waitFor()
  // A tag that nobody had before is made where one writes.
  await keys(ida, 'And no door? #props', 'ArrowDown', 'Enter', 'Enter')
  await expect(thread(ida)).toContainText('And no door? props')
  // There are two threads, so the first press goes from the newer one to the other, and the second
  // press comes back to where it began.
  await ida.keyboard.press('F8')
  await expect(thread(ida)).toContainText('Only one')
  await ida.keyboard.press('F8')
  await expect(thread(ida)).toContainText('And no door?')

  await sam.getByRole('button', { name: 'Comments', exact: true }).click()
  await sam.getByRole('button', { name: 'Filters' }).click()
  await sam.getByRole('checkbox', { name: 'Only mentioning me' }).click()
  // An empty list would pass this as well. The next expectation, for the comment that does mention
  // this person, shows that the filter left something standing.
  await expect(sam.getByRole('tabpanel', { name: 'Comments' })).not.toContainText('And no door?')
  await expect(sam.getByRole('tabpanel', { name: 'Comments' })).toContainText('Only one')

  // What was begun outlasts the page.
  await ida.keyboard.press('Escape')
  await paragraphs(ida).first().click()
  await keys(ida, 'Control+Alt+m')
  const begun = ida.getByRole('region', { name: 'New comment' })
  // The region alone isn't enough: keys pressed before its field has the focus would go elsewhere.
  await begun.locator('[contenteditable=true]:focus').waitFor()
  await keys(ida, 'By day, or')
  await expect(begun).toContainText('By day, or')
  await ida.reload()
  await expect(begun).toContainText('By day, or')
})

// Every way of leaving a thread must put the caret behind the commented words. Were the selection
// still standing, the next typed letter would replace it, and the text compared at the end would
// have lost words.
test('who has commented on words goes on writing behind them', async ({ browser, baseURL }) => {
  const ida = await signUp(browser, baseURL!)
  await newScript(ida, 'Gulls')
  await keys(ida, 'ext. harbour - dawn', 'Enter', 'Gulls scatter.')
  // The functions are only called inside the loop, after a thread has been opened. Each round
  // lengthens the line by its own sentence, from "Gulls scatter." to "Gulls scatter. By key." and
  // so on, so the next round selects words that the last one typed.
  const ways: [way: string, leave: () => Promise<unknown>][] = [
    ['key', () => ida.keyboard.press('Escape')],
    ['press', () => thread(ida).getByRole('button', { name: 'Close', exact: true }).click()],
    ['resolve', () => thread(ida).getByRole('button', { name: 'Resolve' }).click()],
  ]
  for (const [way, leave] of ways) {
    await keys(
      ida,
      'Shift+Control+ArrowLeft',
      'Shift+Control+ArrowLeft',
      'Control+Alt+m',
      `Why ${way}?`,
      'Control+Enter',
    )
    await expect(thread(ida)).toContainText(`Why ${way}?`)
    await leave()
    // The thread must be gone before typing goes on, since keyboard.type sends its letters to
    // whatever has the focus.
    await expect(thread(ida)).toHaveCount(0)
    await ida.keyboard.type(` By ${way}.`)
  }
  await expect(paragraphs(ida).last()).toHaveText('Gulls scatter. By key. By press. By resolve.')
  // This selection runs upwards, so its moving end lies above the last line. " End." is still
  // expected at the end of the last paragraph, behind the selected words and not where the
  // selection was drawn to.
  await keys(ida, 'Shift+ArrowUp', 'Shift+ArrowUp', 'Control+Alt+m', 'All of it?', 'Control+Enter')
  await expect(thread(ida)).toContainText('All of it?')
  await keys(ida, 'Escape', ' End.')
  await expect(paragraphs(ida)).toHaveText([/harbour - dawn$/i, 'Gulls scatter. By key. By press. By resolve. End.'])
})

test('two talk in a chat beside the script', async ({ browser, baseURL }) => {
  const ida = await signUp(browser, baseURL!)
  await newScript(ida, 'Island')
  await keys(ida, 'The island.')
  const sam = await invited(browser, baseURL!, ida)
  await ida.getByRole('button', { name: 'Comments', exact: true }).click()
  await ida.getByRole('button', { name: 'Open chat' }).click()
  const chat = (page: Page) => page.getByRole('region', { name: 'Chat' })
  await expect(chat(ida)).toContainText('No messages so far.')
  // Comes after the check for the empty chat, so the region is already there, and before the first
  // message, so nothing is sent while the chat still connects.
  await expect(chat(ida)).not.toContainText('connecting')
  await chat(ida).getByRole('textbox').click()
  await keys(ida, 'Are you there?', 'Enter')
  await sam.getByRole('button', { name: 'Comments', exact: true }).click()
  await sam.getByRole('button', { name: /Chat started by/ }).click()
  await expect(chat(sam)).toContainText('Are you there?')
  await chat(sam).getByRole('textbox').click()
  // Left without Enter on purpose, since the other page can only report typing while the message
  // is unsent. The rest is added afterwards, and both parts arrive as one message.
  await sam.keyboard.type('Yes')
  await expect(chat(ida)).toContainText('is typing')
  await keys(sam, ', always.', 'Enter')
  await expect(chat(ida)).toContainText('Yes, always.')
})

test('a notice leaves the field of a chat free, however much stands in it', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await page.setViewportSize({ width: 1280, height: 720 })
  await newScript(page, 'Slack Water')
  await page.getByRole('button', { name: 'Comments', exact: true }).click()
  await page.getByRole('button', { name: 'Open chat' }).click()
  const field = page.getByRole('region', { name: 'Chat' }).getByRole('textbox')
  await field.click()
  const told = event('add-toast', { kind: 'info', heading: 'The line is down', text: 'Go on writing.' })
  // The function runs in the page and can't reach variables of the test, so the event is handed
  // over as an argument.
  await page.evaluate((told) => window.__vmSystem?.dispatch(told), told)
  // The sentence is typed twice so that the field holds a long text when the places are compared.
  await page.keyboard.type('High water is at six-oh-four, and nobody is at the harbour to see it. '.repeat(2))
  const top = async (place: Locator) => (await place.boundingBox())!.y
  const notice = page.getByRole('region', { name: 'Notices' }).getByRole('button', { name: 'OK' })
  // Coordinates grow downwards, so a smaller y means higher up: the notice's button has to start
  // above the field. It is polled because both may still be moving or growing.
  await expect.poll(async () => (await top(notice)) < (await top(field))).toBe(true)
})

test('an answer says what was typed, however late the page comes to its letters', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await keys(page, 'High water.', 'Control+Alt+m', 'How high?', 'Enter')
  await expect(thread(page)).toContainText('How high?')
  await thread(page).locator('[contenteditable=true]:focus').waitFor()
  await page.evaluate(async () => {
    const { store, db } = window.__vmSystem!
    const drawn = async () => {
      // Awaiting undefined yields only to microtasks. Promise callbacks get twenty turns between
      // two letters, but no timer or new browser event comes in between.
      for (let turn = 0; turn < 20; turn++) await undefined
    }
    // The event loop finds that it has held the page for too long, each time that it looks.
    const clock = performance.now
    // Each call moves the clock on by 100 ms, giving 100, 200, 300 and so on, so that work
    // measured against a time limit seems to have used it up.
    let time = 0
    performance.now = () => (time += 100)
    for (const letter of 'Six') {
      document.execCommand('insertText', false, letter)
      // Sets the account to a copy with the same contents. The store gets a change between two
      // letters although no value in it differs.
      store.apply([{ path: ['currentAccount'], set: { ...db.currentAccount } }])
      await drawn()
    }
    // The real clock has to be back before the remaining letters are typed in the ordinary way.
    performance.now = clock
  })
  await page.keyboard.type(' feet.')
  await expect(thread(page).getByRole('textbox')).toHaveText('Six feet.')
})
