/*
 * Drives the writing assistant in a browser while each test decides what the model replies. A
 * reply may be plain text, a function that picks one from the messages, or a function that writes
 * to the response piece by piece, which lets a test hold an answer halfway and look at the page
 * meanwhile. `own.model.answer` has to be set before the step that asks, and `own.model.asked`
 * shows afterwards what was sent. The tests then compare three places: the assistant's panel, the
 * script itself, and the page after a reload or in a colleague's browser.
 */
import { expect, type Page, test } from '@playwright/test'
import { byTask, finish, speak } from '#server/testing/model-server'
import { invited, newScript, paragraphs, settled, signUp, slowLine } from '../people'
import { withModel } from './own-model'
import { chooseInMenu, expectScript, runCommand, scene, typeScene } from './writing-tools'

const own = withModel()

test('a line in other words waits beside it, and whoever wants no assistant sees none', async ({ browser }) => {
  const page = await signUp(browser, own.server.url)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  // This reply neither writes nor finishes, so the question stays open until Stop is clicked. With
  // a text here the answer could be there first, and the button gone.
  own.model.answer = () => () => undefined
  await chooseInMenu(page, 1, 'Edit with AI', 'Custom')
  const wish = page.getByRole('textbox', { name: 'What is to change' })
  await expect(wish).toBeFocused()
  await page.keyboard.type('Only the window.')
  // The list of questions is shared through `own`, so only growth beyond this length proves that
  // the wish above has been sent.
  const before = own.model.asked.length
  await page.keyboard.press('Control+Enter')
  // A stop that comes before the question wouldn't leave anything to be stopped.
  await expect.poll(() => own.model.asked.length).toBeGreaterThan(before)
  await page.getByRole('button', { name: 'Stop' }).click()
  // The wish outlives the stop, and the next step relies on that: it sends the same words with the
  // button, without typing them again.
  await expect(wish).toHaveValue('Only the window.')

  own.model.answer = () => 'One window.'
  await page.getByRole('button', { name: 'AI Edit', exact: true }).click()
  const panel = page.getByRole('region', { name: 'Paragraph' })
  // Going from "One room, one window." to "One window." keeps the first word and the last, so just
  // the middle, "room, one ", is struck out. The script line must still be whole at this point,
  // because only the switch below puts the new wording in.
  await expect(panel.getByRole('deletion')).toHaveText('room, one ')
  await expect(paragraphs(page).nth(1)).toHaveText(scene[1])
  await panel.getByRole('button', { name: 'Switch into document' }).click()
  await expect(paragraphs(page).nth(1)).toHaveText('One window.')

  // `__OK__` is the reply for a paragraph that needs no change. It has to turn into the message
  // below and must not be listed as a wording, hence still one article in the panel.
  own.model.answer = () => '__OK__'
  await panel.getByRole('button', { name: 'Presets' }).click()
  await page.getByRole('menuitem', { name: 'Shorten' }).click()
  await expect(page.getByText('Nothing to improve here.')).toBeVisible()
  await expect(panel.getByRole('article')).toHaveCount(1)

  await page.getByRole('button', { name: 'Settings', exact: true }).click()
  await page.getByRole('button', { name: 'AI', exact: true }).click()
  await expect(page.getByText('the AI model “ferry”, which runs on this server’s own machine')).toBeVisible()
  await page.getByRole('switch', { name: 'AI research assistant' }).click()
  await page.keyboard.press('Escape')
  await expect(wish).toHaveCount(0)
  await page.locator('#page-text-area .element-icon').nth(1).click()
  // Waiting for another entry first proves that the menu is open. Without it, the count of zero
  // below would also hold for a menu that hasn't appeared yet.
  await expect(page.getByRole('menuitem', { name: 'Alts' })).toBeVisible()
  await expect(page.getByRole('menuitem', { name: 'Edit with AI' })).toHaveCount(0)
})

test('what is typed behind a way to the assistant is for it alone, however late that comes', async ({ browser }) => {
  const page = await signUp(browser, own.server.url)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await settled(page)
  // The pattern takes scripts under `assets/` unless their name begins with `index-`:
  // `assets/index-1.js` is left alone, `assets/panel-1.js` is matched. The page can therefore
  // start while the parts it fetches later are still on their way.
  await slowLine(page, /assets\/(?!index-).*\.js/)
  await page.reload()
  await paragraphs(page).nth(1).click()
  await page.keyboard.press('Control+L')
  // There is deliberately no wait for focus between the key and the typing. The caret was in the
  // second paragraph, so letters that aren't held for the assistant would end up there, and the
  // comparison with `scene` at the end would show them.
  await page.keyboard.type('When?')
  await expect(page.getByRole('tabpanel', { name: 'Tasks' }).locator('[contenteditable=true]')).toHaveText('When?')
  await paragraphs(page).nth(1).click()
  await chooseInMenu(page, 1, 'Edit with AI', 'Custom')
  await page.keyboard.type('Only the window.')
  await expect(page.getByRole('textbox', { name: 'What is to change' })).toHaveValue('Only the window.')
  await expectScript(page, scene)
})

test('a question about a scene is answered word by word, for everybody who writes there', async ({ browser }) => {
  const page = await signUp(browser, own.server.url)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await page.keyboard.press('Control+L')
  const panel = page.getByRole('tabpanel', { name: 'Tasks' })
  await expect(panel.locator('[contenteditable=true]')).toBeFocused()
  await page.keyboard.type('When is high water in /tide')
  // Enter takes the scene that `/tide` suggests; it is Control+Enter that sends the question.
  await page.keyboard.press('Enter')
  let goOn = () => {}
  // One typed question leads to two requests. The first is answered with a single word that
  // decides how it goes on, `question` here, `comments` or `edits` in the next test; the second
  // gets the real answer.
  own.model.answer = byTask({
    'You sort': 'question',
    'You are a helpful': () => async (response) => {
      await speak(response, 'Four minutes')
      // `goOn` does nothing until the reply has got this far. The test must therefore see "Four
      // minutes" before it calls it; an earlier call would be lost and the answer would never end.
      await new Promise<void>((resolve) => {
        goOn = resolve
      })
      await speak(response, ' past six.')
      finish(response)
    },
  })
  await page.keyboard.press('Control+Enter')
  await expect(panel.getByText('Four minutes', { exact: true })).toBeVisible()
  await expect(panel.getByText(/^Read 1 INT\. TIDE OFFICE/i)).toBeVisible()
  goOn()
  await expect(panel.getByText('Four minutes past six.')).toBeVisible()
  await expect(panel.locator('[contenteditable=true]')).toHaveText('')
  // The question only named the scene. A line of dialogue in the last message shows that the text
  // of the scene went along with it.
  expect(own.model.asked.at(-1)!.messages.at(-1)!.content).toContain('High water, six-oh-four.')

  // After a reload nothing is left in the page's memory, so the answer found under the earlier
  // tasks must have been kept elsewhere.
  await page.reload()
  await page.getByRole('tab', { name: 'Tasks' }).click()
  await panel.getByRole('button', { name: 'Earlier tasks' }).click()
  await page.getByRole('menuitem', { name: 'When is high water' }).click()
  await expect(panel.getByText('Four minutes past six.')).toBeVisible()
})

test('remarks stand beside their words, and edits wait in a copy until somebody takes them', async ({ browser }) => {
  const page = await signUp(browser, own.server.url)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  let goOn = () => {}
  // Unlike in the test before, this promise exists before any reply starts, so `goOn` works from
  // the beginning, whether or not the paragraph has been asked about yet.
  const isSeen = new Promise<void>((resolve) => {
    goOn = resolve
  })
  own.model.answer = byTask({
    'You sort': ({ messages }) => (messages.at(-1)!.content.includes('Cut') ? 'edits' : 'comments'),
    'You are a mentor': 'One room, |||| Which one?',
    'You are a prompt engineer': 'Cut.',
    'You are a writer': 'Shorter tide office',
    'You edit one paragraph': ({ messages }) => {
      // Paragraphs are asked about one by one, and just the one that closes the message is to be
      // edited. `endsWith` keeps a message that merely quotes this line further up from getting
      // the edit as well.
      const isLine = messages.at(-1)!.content.endsWith('<paragraph>\nOne room, one window.\n</paragraph>')
      if (!isLine) return '__OK__'
      return async (response) => {
        await isSeen
        await speak(response, 'One window.')
        finish(response)
      }
    },
  })
  await page.keyboard.press('Control+L')
  const panel = page.getByRole('tabpanel', { name: 'Tasks' })
  await expect(panel.locator('[contenteditable=true]')).toBeFocused()
  await page.keyboard.type('What do you think of scene 1?')
  await page.keyboard.press('Control+Enter')
  await expect(page.locator('#page-text-area .commented')).toHaveText('One room,')
  await expect(panel.getByRole('button', { name: 'Which one?' })).toBeVisible()

  await page.keyboard.type('Cut it.')
  await page.keyboard.press('Control+Enter')
  const underWay = page.getByRole('button', { name: '% Shorter tide office' })
  // A digit other than zero has to stand right before the percent sign, so a task that still shows
  // 0% doesn't pass. The held reply keeps it from being finished.
  await expect(underWay.getByRole('img', { name: /[1-9]%/ })).toBeVisible()
  await underWay.click()
  await expect(page.getByText('Work in progress...')).toBeVisible()
  goOn()
  const copy = panel.getByRole('region', { name: 'Shorter tide office' })
  await expect(copy.getByRole('deletion')).toHaveText('room, one ')
  await expect(underWay).toHaveCount(0)
  // The edit is complete in the copy, yet the script has its old line until the merge has been
  // both asked for and confirmed.
  await expect(paragraphs(page).nth(1)).toHaveText(scene[1])
  await copy.getByRole('button', { name: 'Review changes' }).click()
  await page.getByRole('button', { name: 'By Type' }).click()
  await page.getByRole('menuitemradio', { name: 'By Prompt' }).click()
  await expect(page.getByRole('button', { name: 'By Prompt' })).toBeVisible()
  await page.getByRole('button', { name: 'Merge into Main' }).click()
  await page.getByRole('button', { name: 'Confirm Merge' }).click()
  await expect(paragraphs(page).nth(1)).toHaveText('One window.')
})

test('the assistant answers in a chat while its reader comes back and a colleague reads along', async ({ browser }) => {
  const page = await signUp(browser, own.server.url)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  const colleague = await invited(browser, own.server.url, page)
  const chat = (reader: Page) => reader.getByRole('region', { name: 'Chat' })
  const open = async (reader: Page) => {
    await reader.getByRole('tab', { name: 'Comments' }).click()
    await reader.getByRole('button', { name: 'Open chat' }).click()
  }
  await open(page)
  await expect(chat(page)).toContainText('Call @Assistant')
  await expect(chat(page)).not.toContainText('connecting')
  let goOn = () => {}
  own.model.answer = () => async (response) => {
    await speak(response, 'Four minutes')
    await new Promise<void>((resolve) => {
      goOn = resolve
    })
    await speak(response, ' past six.')
    finish(response)
  }
  await chat(page).getByRole('textbox').click()
  // The first Enter completes the name from its beginning, the second one sends the message.
  await page.keyboard.type('@ass')
  await page.keyboard.press('Enter')
  await page.keyboard.type('when is high water?')
  await page.keyboard.press('Enter')
  await expect(chat(page)).toContainText('Four minutes')
  // The answer is half written when its reader leaves. Both pages must show the beginning before
  // `goOn` is called, so that the rest has to reach a page that was reloaded and one that opened
  // the chat late.
  await page.reload()
  await open(page)
  await open(colleague)
  for (const reader of [page, colleague]) await expect(chat(reader)).toContainText('Four minutes')
  goOn()
  for (const reader of [page, colleague]) await expect(chat(reader)).toContainText('Four minutes past six.')
})

test('an editor that goes along with a writer keeps to the beat on screen, also after a reload', async ({
  browser,
}) => {
  const page = await signUp(browser, own.server.url)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await runCommand(page, 'Add connected beat')
  await page.keyboard.type('High water')
  await page.keyboard.press('Escape')
  await paragraphs(page).last().click()
  await page.keyboard.press('End')
  await page.keyboard.press('Enter')
  await page.keyboard.type('int. road')
  await page.keyboard.press('Enter')
  await page.keyboard.type('Rain.')
  // The first scene fills paragraphs 0 to 3, so 4 is the new heading and 5 is "Rain.". Focusing on
  // the first beat hides these two, which leaves the four expected below.
  await paragraphs(page).nth(4).click()
  await runCommand(page, 'Add connected beat')
  await page.keyboard.type('The road')
  await page.locator('.beat-mark').first().click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Focus script on beat' }).click()
  await expect(paragraphs(page)).toHaveCount(4)

  await page.getByRole('button', { name: 'Start Live Editor' }).click()
  const dialog = page.getByRole('dialog', { name: 'Choose editor' })
  await expect(dialog).toContainText('Only editing High water')
  await dialog.getByRole('button', { name: 'Proofread' }).click()
  await dialog.getByRole('button', { name: 'Activate' }).click()
  await expect(page.getByRole('button', { name: 'Editing Active' })).toBeVisible()
  await page.reload()
  await expect(page.getByRole('button', { name: 'Editing Active' })).toBeVisible()
  await expect(paragraphs(page)).toHaveCount(4)
  // The whole script has to be back, as the next step writes in paragraph 5, outside the beat the
  // editor keeps to.
  await runCommand(page, 'Show whole script')

  const before = own.model.asked.length
  own.model.answer = ({ messages }) =>
    messages.at(-1)!.content.includes('One door') ? 'One room, one window. One door.' : '__OK__'
  // The line outside the beat is written first. By the time the later one has been corrected, a
  // question about "Agan" would have had its chance to show up among those asked.
  await paragraphs(page).nth(5).click()
  await page.keyboard.press('End')
  await page.keyboard.type(' Agan.')
  await paragraphs(page).nth(1).click()
  await page.keyboard.press('End')
  await page.keyboard.type(' One doorr.')
  await paragraphs(page).nth(3).click()
  // The typed "One doorr." doesn't contain "One door." with its full stop, so this passes only
  // once the correction is in the script.
  await expect(paragraphs(page).nth(1)).toContainText('One door.')
  const asked = own.model.asked.slice(before).map(({ messages }) => messages.at(-1)!.content)
  expect(asked.filter((text) => text.includes('Agan'))).toEqual([])
})
