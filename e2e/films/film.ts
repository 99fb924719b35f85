import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { type Browser, type CDPSession, expect, type Locator, type Page, test } from '@playwright/test'
import { type Edition, inWordsOf } from '#domain/document'
import { type FilmKey, filmId, films } from '#page/features/videos/films'
import type { TestClient } from '#server/testing/client'
import { confirmAddress } from '#server/testing/mail'
import type { OwnServer } from '../drafts/own-server'
import { dropOnDesk, invited, paragraphs, settled, signUp, usualPassword } from '../people'
import { encoded, type Point, type Shot } from './encoding'
import { story } from './story'

const folder = fileURLToPath(new URL('../../src/page/public/films/', import.meta.url))
/** Between two pictures while something moves. */
const step = 80
const letterTime = 100
/** Seen in a minute: only what the picture rests on, beside the other results of tests. */
const isRehearsal = process.env['REHEARSAL'] !== undefined
/** Nobody reads faster than that; the beginning of a text has to be found. */
const readingTime = (text: string) => 1000 + 50 * text.length

/** Keys that are pressed can be seen. */
function showKeys(): void {
  const keys = document.documentElement.appendChild(document.createElement('div'))
  Object.assign(keys.style, {
    position: 'fixed',
    zIndex: 99999,
    pointerEvents: 'none',
    inset: 'auto auto 96px 50%',
    translate: '-50% 0',
    padding: '8px 16px',
    border: '0',
    borderRadius: '8px',
    background: '#212529',
    color: '#fff',
    font: '600 20px system-ui',
    opacity: 0,
  })
  // Above dialogs, too, which lie above everything else.
  keys.popover = 'manual'
  Object.assign(window, {
    showKey(name: string) {
      keys.textContent = name
      keys.style.opacity = name ? '1' : '0'
      keys.hidePopover()
      keys.showPopover()
    },
  })
}

/** For `signUp`: addresses have no room for whole names. Their owners have confirmed them. */
const called = (
  name: string,
  edition: Edition,
  data = join(process.env['VELMORA_DATA']!, edition === 'quorvel' ? 'prose' : ''),
): [string, (account: TestClient) => Promise<void>] => [
  name.split(' ')[0]!.toLowerCase(),
  async (account) => {
    await confirmAddress(account, data)
    const proof = { accountId: account.accountId, password: usualPassword, unlock: true }
    account.csrfToken = (await account.request('reauthenticate', proof)).csrfToken
    await account.request('update-profile', { name })
  },
]

/** Where words of the text begin and end on the screen. */
export const wordsAt = (page: Page, words: string): Promise<{ start: Point; end: Point }> =>
  paragraphs(page)
    .filter({ hasText: new RegExp(words.replaceAll('.', '\\.')) })
    .first()
    .evaluate((line, sought) => {
      // Tools lie over the lowest lines.
      line.style.scrollMargin = '120px'
      line.scrollIntoView({ block: 'nearest' })
      const texts = document.createTreeWalker(line, NodeFilter.SHOW_TEXT)
      const range = document.createRange()
      while (texts.nextNode()) {
        const node = texts.currentNode as Text
        const from = node.data.indexOf(sought)
        if (from < 0) continue
        range.setStart(node, from)
        range.setEnd(node, from + sought.length)
        const { left, right, top, height } = range.getBoundingClientRect()
        const y = top + height / 2
        return { start: { x: left + 1, y }, end: { x: right - 1, y } }
      }
      throw new Error(`“${sought}” doesn't stand in one line`)
    }, words)

interface Saying {
  en: string
  fr: string
  time: number
}

/** What stands on a key, for those who press it. */
const keyNames: Readonly<Record<string, string>> = {
  ControlOrMeta: 'Ctrl',
  ArrowUp: '↑',
  ArrowDown: '↓',
  ArrowLeft: '←',
  ArrowRight: '→',
}

/** The camera: its time is that of the film, however long the machine takes for it. */
export class Film {
  pictures: Shot[] = []
  sayings: Saying[] = []
  time = 0
  private at: Point = { x: 640, y: 760 }
  private readonly colleagues = new Map<string, Page>()
  private camera: CDPSession | undefined

  constructor(
    /** What is filmed. `show` turns the camera to another window. */
    public page: Page,
    readonly edition: Edition,
    private readonly browser: Browser,
  ) {}

  get isProse(): boolean {
    return this.edition === 'quorvel'
  }

  /** Forgets what was seen so far. */
  begin(): void {
    this.pictures = []
    this.sayings = []
    this.time = 0
  }

  async look(duration = step): Promise<void> {
    if (!isRehearsal || duration >= 600) this.keep(await this.picture())
    this.time += duration
  }

  /** With the caret, and in a fraction of the time that a small file takes. */
  private async picture(): Promise<Buffer> {
    this.camera ??= await this.page.context().newCDPSession(this.page)
    const { data } = await this.camera.send('Page.captureScreenshot', { format: 'png', optimizeForSpeed: true })
    return Buffer.from(data, 'base64')
  }

  private keep(png: Buffer): void {
    this.pictures.push({ png, time: this.time, pointer: this.at })
  }

  /** Written below the picture from now on, in both languages; it stays until it can have been read. */
  async say(en: string, fr: string): Promise<void> {
    await this.untilRead()
    const inWords = (text: string, language: 'en' | 'fr') => inWordsOf(this.edition, text, language)
    this.sayings.push({ en: inWords(en, 'en'), fr: inWords(fr, 'fr'), time: this.time })
  }

  /** As `say`; nothing happens until it is read. */
  async tell(en: string, fr: string): Promise<void> {
    await this.say(en, fr)
    await this.untilRead()
  }

  async untilRead(): Promise<void> {
    const last = this.sayings.at(-1)
    const rest = last ? last.time + readingTime(last.fr.length > last.en.length ? last.fr : last.en) - this.time : 0
    if (rest > 0) await this.look(rest)
  }

  async type(text: string): Promise<void> {
    for (const letters of text.match(/..?/gs) ?? []) {
      await this.page.keyboard.type(letters)
      await this.look(letters.length * letterTime)
    }
    await this.look(400)
  }

  /** `name`: what is shown, if the key's own name says too little. */
  async press(
    key: string,
    name = key
      .split('+')
      .map((part) => keyNames[part] ?? part)
      .join(' '),
  ): Promise<void> {
    await this.page.evaluate((shown) => (window as never as { showKey(name: string): void }).showKey(shown), name)
    await this.look(500)
    await this.page.keyboard.press(key)
    await this.page.waitForTimeout(250)
    await this.look(600)
    await this.page.evaluate(() => (window as never as { showKey(name: string): void }).showKey(''))
    await this.look(200)
  }

  async moveTo(target: Locator, isHolding = false, share = 0.5): Promise<void> {
    await target.scrollIntoViewIfNeeded()
    // A board goes there in its own time.
    await (await target.elementHandle())?.waitForElementState('stable')
    const box = await target.boundingBox()
    if (!box) throw new Error(`There is nothing to go to: ${target}`)
    await this.glide({ x: box.x + box.width / 2, y: box.y + Math.min(box.height * share, 40) }, isHolding)
  }

  /** Nothing but the pointer moves on its way, unless it holds something. */
  private async glide(to: Point, isHolding = false): Promise<void> {
    const from = this.at
    const before = isRehearsal || isHolding ? undefined : await this.picture()
    for (let part = 1; part <= 10; part++) {
      const share = (1 - Math.cos((Math.PI * part) / 10)) / 2
      this.at = { x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share }
      if (isHolding || part === 10) await this.page.mouse.move(this.at.x, this.at.y)
      if (before) this.keep(before)
      else await this.look(0)
      this.time += step
    }
  }

  async click(target: Locator, rest = 900, button: 'left' | 'right' = 'left'): Promise<void> {
    await this.moveTo(target)
    await this.look(300)
    await this.page.mouse.click(this.at.x, this.at.y, { button })
    await this.page.waitForTimeout(400)
    await this.look(rest)
  }

  /** Presses behind words of the text, to go on there. */
  async goBehind(words: string): Promise<void> {
    const { end } = await wordsAt(this.page, words)
    await this.glide(end)
    await this.page.mouse.click(end.x, end.y)
    await this.look(400)
  }

  /** Draws the pointer over words of the text. */
  async select(words: string): Promise<void> {
    const { start, end } = await wordsAt(this.page, words)
    await this.glide(start)
    await this.page.mouse.down()
    await this.glide(end, true)
    await this.page.mouse.up()
    await this.look(600)
  }

  /** `share`: how far down in the place. */
  async drag(target: Locator, place: Locator, share?: number): Promise<void> {
    await this.moveTo(target)
    await this.page.mouse.down()
    await this.moveTo(place, true, share)
    await this.look(400)
    await this.page.mouse.up()
    await this.page.waitForTimeout(400)
    await this.look(1200)
  }

  /** The camera sees another window from now on. */
  async show(page: Page): Promise<void> {
    this.page = page
    this.camera = undefined
    await page.bringToFront()
    await page.evaluate(showKeys)
    await this.look(600)
  }

  /**
   * Somebody else in the same script, in a browser of their own: seen by what they do there, or once they are shown.
   * Whoever was asked in before is there still.
   */
  async colleague(name: string): Promise<Page> {
    const known = this.colleagues.get(name)
    if (known) return known
    const page = await invited(this.browser, new URL(this.page.url()).origin, this.page, ...called(name, this.edition))
    this.colleagues.set(name, page)
    await this.page.bringToFront()
    return page
  }
}

/** As long as its lesson says: everything in it goes a little faster or slower for that. */
function paced({ pictures, sayings }: Film, pace: number) {
  const atPace = <T extends { time: number }>(each: T): T => ({ ...each, time: Math.round(each.time * pace) })
  return { pictures: pictures.map(atPace), sayings: sayings.map(atPace) }
}

const clock = (time: number) => new Date(time).toISOString().slice(11, 23)

/** The sayings as a text track. */
const trackOf = (sayings: readonly Saying[], duration: number, language: 'en' | 'fr') =>
  [
    'WEBVTT',
    ...sayings.map(
      (saying, index) =>
        `${clock(saying.time)} --> ${clock(sayings[index + 1]?.time ?? duration)}\n${saying[language]}`,
    ),
  ].join('\n\n')

interface Circumstances {
  /** What is there before it begins, such as notes or comments; nothing of that is seen. */
  prepare?: (film: Film) => Promise<void>
  /** Without the story: it begins with an empty page. */
  isEmpty?: true
  /** The story in another form. */
  text?: string
  /** The other edition doesn't have what it shows. */
  only?: Edition
  /** One that isn't set up as the others are. */
  server?: () => OwnServer
}

/** A film of the open story. */
export function film(
  key: FilmKey,
  scene: (film: Film) => Promise<void>,
  { prepare, isEmpty, text: ownText, only, server }: Circumstances = {},
): void {
  test(key, async ({ browser, baseURL }, info) => {
    const edition = info.project.name as Edition
    test.skip(only !== undefined && only !== edition, 'The other edition has it')
    const own = server?.()
    const page = await signUp(browser, own?.url ?? baseURL!, ...called('Ida Varga', edition, own?.dataFolder))
    const { name, text } = { ...story[edition], ...(ownText && { text: ownText }) }
    if (edition === 'quorvel' && !isEmpty) await dropOnDesk(page, name, text)
    else await page.getByRole('button', { name: /^Start a new (script|document)$/ }).click()
    if (edition === 'velmorapro') {
      const file = { name, mimeType: 'text/plain', buffer: Buffer.from(text) }
      if (!isEmpty) await page.locator('input[type=file]').first().setInputFiles(file)
      await page.getByLabel('Title', { exact: true }).fill('Slack Water')
      await page.getByRole('button', { name: 'Create script' }).click()
    }
    await page.waitForURL('**/drafts/**')
    await paragraphs(page).first().waitFor()
    await settled(page)
    await page.getByText('Importing').waitFor({ state: 'hidden' })
    const film = new Film(page, edition, browser)
    await prepare?.(film)
    await film.show(page)
    film.begin()
    await scene(film)
    await film.untilRead()
    await film.look(600)
    const { seconds } = films[key]
    const pace = (seconds * 1000) / film.time
    const isInTime = pace >= 0.75 && pace <= 1.35
    const { pictures, sayings } = paced(film, isInTime ? pace : 1)
    const duration = isInTime ? seconds * 1000 : film.time
    const file = await encoded(browser, baseURL!, pictures, duration)
    // What is too long or too short can still be looked at.
    const target = join(isInTime && !isRehearsal ? folder : info.outputDir, filmId(key, edition))
    mkdirSync(dirname(target), { recursive: true })
    writeFileSync(`${target}.webm`, file)
    for (const language of ['en', 'fr'] as const)
      writeFileSync(`${target}.${language}.vtt`, `${trackOf(sayings, duration, language)}\n`)
    console.log(`${target}.webm: ${Math.round(film.time / 1000)} s, ${Math.round(file.length / 1000)} kB`)
    expect(isInTime, `${Math.round(film.time / 1000)} s can't become ${seconds} s`).toBe(true)
  })
}
