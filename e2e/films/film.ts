import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { type Browser, expect, type Locator, type Page, test } from '@playwright/test'
import { type Edition, inWordsOf } from '#domain/document'
import { type FilmKey, filmId, films } from '#page/features/videos/films'
import type { TestClient } from '#server/testing/client'
import { dropOnDesk, invited, paragraphs, settled, signUp, usualPassword } from '../people'
import { encoded, type Shot } from './encoding'
import { story } from './story'

const folder = fileURLToPath(new URL('../../src/page/public/films/', import.meta.url))
/** Between two pictures while something moves. */
const step = 80
const letterTime = 100
/** Nobody reads faster than that; the beginning of a text has to be found. */
const readingTime = (text: string) => 1000 + 50 * text.length

/** What is pressed can be seen, and where the pointer is. */
function showHands(): void {
  const make = (style: object) => {
    const element = document.documentElement.appendChild(document.createElement('div'))
    Object.assign(element.style, { position: 'fixed', zIndex: 99999, pointerEvents: 'none' }, style)
    // Above dialogs, too, which lie above everything else.
    element.popover = 'manual'
    element.showPopover()
    return element
  }
  const keys = make({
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
  const pointer = make({ inset: '0 auto auto -40px', padding: 0, border: '0', background: 'none', overflow: 'visible' })
  pointer.innerHTML =
    '<svg width="24" height="24" viewBox="0 0 24 24"><path d="M5 2l14 12h-7l4 8-3 1-4-8-4 5z" fill="#212529" stroke="#fff"/></svg>'
  const onTop = (element: HTMLElement) => {
    element.hidePopover()
    element.showPopover()
  }
  Object.assign(window, {
    showKey(name: string) {
      keys.textContent = name
      keys.style.opacity = name ? '1' : '0'
      onTop(keys)
    },
    showPointer(x: number, y: number) {
      Object.assign(pointer.style, { left: `${x - 5}px`, top: `${y - 2}px` })
      onTop(pointer)
    },
  })
}

/** For `signUp`: addresses have no room for whole names. */
const called = (name: string): [string, (account: TestClient) => Promise<void>] => [
  name.split(' ')[0]!.toLowerCase(),
  async (account) => {
    const proof = { accountId: account.accountId, password: usualPassword, unlock: true }
    account.csrfToken = (await account.request('reauthenticate', proof)).csrfToken
    await account.request('update-profile', { name })
  },
]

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
  private at = { x: 640, y: 760 }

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
    this.pictures.push({ png: await this.page.screenshot(), time: this.time })
    this.time += duration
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
    for (const letter of text) {
      await this.page.keyboard.type(letter)
      await this.look(letterTime)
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

  async moveTo(target: Locator): Promise<void> {
    await target.scrollIntoViewIfNeeded()
    const box = await target.boundingBox()
    if (!box) throw new Error(`There is nothing to go to: ${target}`)
    const to = { x: box.x + box.width / 2, y: box.y + Math.min(box.height / 2, 40) }
    const from = this.at
    for (let part = 1; part <= 10; part++) {
      const share = (1 - Math.cos((Math.PI * part) / 10)) / 2
      const x = from.x + (to.x - from.x) * share
      const y = from.y + (to.y - from.y) * share
      await this.page.mouse.move(x, y)
      await this.page.evaluate(
        ([left, top]) =>
          (window as never as { showPointer(x: number, y: number): void }).showPointer(left as number, top as number),
        [x, y],
      )
      await this.look()
    }
    this.at = to
  }

  async click(target: Locator, rest = 900, button: 'left' | 'right' = 'left'): Promise<void> {
    await this.moveTo(target)
    await this.look(300)
    await this.page.mouse.click(this.at.x, this.at.y, { button })
    await this.page.waitForTimeout(400)
    await this.look(rest)
  }

  async drag(target: Locator, place: Locator): Promise<void> {
    await this.moveTo(target)
    await this.page.mouse.down()
    await this.moveTo(place)
    await this.look(400)
    await this.page.mouse.up()
    await this.page.waitForTimeout(400)
    await this.look(1200)
  }

  /** The camera sees another window from now on. */
  async show(page: Page): Promise<void> {
    this.page = page
    await page.bringToFront()
    await page.evaluate(showHands)
    await this.look(600)
  }

  /** Somebody else in the same script, in a browser of their own: seen by what they do there, or once they are shown. */
  async colleague(name: string): Promise<Page> {
    const page = await invited(this.browser, new URL(this.page.url()).origin, this.page, ...called(name))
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

/**
 * A film of the open story. `prepare`: what is there before it begins, such as notes or comments; nothing of that is
 * seen.
 */
export function film(
  key: FilmKey,
  scene: (film: Film) => Promise<void>,
  { prepare, isEmpty }: { prepare?: (film: Film) => Promise<void>; isEmpty?: true } = {},
): void {
  test(key, async ({ browser, baseURL }, info) => {
    const edition = info.project.name as Edition
    const page = await signUp(browser, baseURL!, ...called('Ida Varga'))
    const { name, text } = story[edition]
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
    const target = join(isInTime ? folder : info.outputDir, filmId(key, edition))
    mkdirSync(dirname(target), { recursive: true })
    writeFileSync(`${target}.webm`, file)
    for (const language of ['en', 'fr'] as const)
      writeFileSync(`${target}.${language}.vtt`, `${trackOf(sayings, duration, language)}\n`)
    console.log(`${target}.webm: ${Math.round(film.time / 1000)} s, ${Math.round(file.length / 1000)} kB`)
    expect(isInTime, `${Math.round(film.time / 1000)} s can't become ${seconds} s`).toBe(true)
  })
}
