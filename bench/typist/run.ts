import { isDeepStrictEqual } from 'node:util'
import type { Page } from '@playwright/test'
import { seededChoices } from '#domain/choices'
import type { Edition } from '#domain/document'
import type { CreateScriptAnswer } from '#protocol'
import type { TestClient } from '#server/testing/client'
import { Hands, type Shown } from './hands'
import { linesOf, OtherWriter } from './other-writer'
import { type Line, PlainText } from './plain-text'
import { type Stroke, shown, typing } from './strokes'

export interface Workplace {
  url: string
  edition: Edition
  page: Page
  /** The same account, past the browser. */
  client: TestClient
}

/** How long the page may take until it shows what was typed. */
const patience = 15_000

class Difference extends Error {}

const plain = (lines: readonly Line[]) =>
  lines.map(({ kind, text }) => `    ${kind}: ${JSON.stringify(text)}`).join('\n')

/** One writer at one new document, from the first key to the last. */
class Session {
  private readonly text: PlainText
  private constructor(
    private readonly hands: Hands,
    private readonly other: OtherWriter,
    edition: Edition,
  ) {
    this.text = new PlainText(edition)
  }

  static async open({ url, edition, page, client }: Workplace): Promise<Session> {
    const { draftId } = await client.post<CreateScriptAnswer>('/scripts', { edition, meta: { title: 'Typed' } })
    await page.goto(`${url}/drafts/${draftId}`)
    const first = page.locator('#page-text-area .paragraph-text').first()
    await first.click()
    await page.locator('#page-text-area [contenteditable=true]:focus').waitFor()
    return new Session(await Hands.on(page), new OtherWriter(client, draftId), edition)
  }

  async do(stroke: Stroke): Promise<void> {
    const { text, hands } = this
    if ('other' in stroke) return this.together(stroke)
    if ('compose' in stroke) {
      text.asks = false
      text.write(stroke.commit)
      return hands.do(stroke)
    }
    if ('paste' in stroke) {
      text.asks = false
      text.write(stroke.paste)
      return hands.paste(stroke.paste)
    }
    if ('click' in stroke) return this.press(...stroke.click)
    const { line } = text.head
    const isShort = text.lines.slice(Math.max(0, line - 1), line + 2).every((each) => each.text.length < 22)
    const outcome = text.press(stroke.key)
    if (outcome === 'unknown') return
    await hands.do(stroke)
    if (outcome === 'known') return
    const isUndo = stroke.key === 'Control+z' || stroke.key === 'Control+y'
    let seen = await this.rested()
    // The page doesn't say which lines undo leaves selected, so the writer steps out of them.
    if (isUndo && seen.isBlock) {
      await hands.do({ key: 'ArrowLeft' })
      seen = await this.rested()
    }
    const { lines, caret, asks = false } = seen
    if (outcome === 'offered' && !text.allows(lines, stroke.key))
      throw new Difference(`${stroke.key} made more than a suggestion\n${plain(lines)}\n  of\n${plain(text.lines)}`)
    if (outcome === 'offered') text.asks = asks
    if (outcome === 'offered' || (isUndo && text.shared)) text.take(lines)
    else if (isUndo && !text.travel(lines, stroke.key === 'Control+z'))
      throw new Difference(`${stroke.key} led to a text that never stood there\n${plain(lines)}`)
    if (!caret) throw new Difference(`${stroke.key} took the keyboard from the text`)
    const by = { ArrowUp: -1, ArrowDown: 1 }[stroke.key]
    // In an open list the arrows choose.
    if (by && outcome === 'look' && isShort && text.lines[line + by] && caret.line !== line + by)
      throw new Difference(`${stroke.key} left the caret in line ${caret.line}`)
    text.put(caret.line, caret.anchor, caret.head)
    await this.compare()
  }

  private async press(lineShare: number, offsetShare: number): Promise<void> {
    await this.compare()
    const { text } = this
    const line = Math.floor(lineShare * text.lines.length)
    const letters = text.lines[line]!.text
    // Behind the blank that ends a line there are two places on the page.
    const offset = letters.slice(0, Math.round(offsetShare * letters.length)).trimEnd().length
    if (!(await this.hands.click(line, offset))) return
    text.asks = false
    text.put(line, offset)
  }

  private async together({ other: what, meanwhile }: Extract<Stroke, { other: unknown }>): Promise<void> {
    await this.compare()
    const draft = await this.arrived()
    const place = this.text.intrude(what)
    if (!place) return
    const done = this.other.act(what, place, draft)
    for (const key of meanwhile) {
      if (this.text.press(key) === 'known') await this.hands.do({ key, rest: 4 })
    }
    await done
    await this.compare()
  }

  /** The page as it stays when nothing more is pressed. */
  private async rested(): Promise<Shown> {
    let last = await this.hands.look()
    for (;;) {
      await this.hands.page.waitForTimeout(50)
      const next = await this.hands.look()
      if (isDeepStrictEqual(last, next)) return next
      last = next
    }
  }

  /** What stands in the document is what was typed, once, in its place, and the keyboard is where the caret was. */
  async compare(): Promise<void> {
    const { lines, anchor, head } = this.text
    const caret = { line: head.line, anchor: anchor.offset, head: head.offset }
    const until = Date.now() + patience
    let seen = await this.hands.look()
    const isSame = () =>
      isDeepStrictEqual(seen.lines, lines) &&
      (anchor.line === head.line ? isDeepStrictEqual(seen.caret, caret) : seen.caret !== undefined)
    while (!isSame() && Date.now() < until) {
      await this.hands.page.waitForTimeout(20)
      seen = await this.hands.look()
    }
    if (!isSame())
      throw new Difference(
        `typed, with the caret at ${JSON.stringify(caret)}\n${plain(lines)}\n  found, with the caret at ${JSON.stringify(seen.caret)}\n${plain(seen.lines)}`,
      )
  }

  /** The document on the server, once all that was typed is there. */
  async arrived() {
    const until = Date.now() + 2 * patience
    for (;;) {
      const draft = await this.other.draft()
      if (isDeepStrictEqual(linesOf(draft.document), this.text.lines)) return draft
      if (Date.now() > until)
        throw new Difference(`typed\n${plain(this.text.lines)}\n  arrived\n${plain(linesOf(draft.document))}`)
      await this.hands.page.waitForTimeout(30)
    }
  }
}

/** Types all of it into a new document. The answer says after how many strokes which difference was found. */
async function play(workplace: Workplace, strokes: readonly Stroke[]) {
  const session = await Session.open(workplace)
  let count = 0
  try {
    for (const stroke of strokes) {
      count++
      await session.do(stroke)
      if (count % 20 === 0) await session.compare()
    }
    await session.compare()
    await session.arrived()
    return undefined
  } catch (error) {
    if (!(error instanceof Difference)) throw error
    return { count, what: error.message }
  }
}

const longestSearch = 60

/** Takes ever more of the last strokes until the difference is there again, then leaves out whatever isn't needed. */
async function shorten(workplace: Workplace, strokes: readonly Stroke[]) {
  let shortest = strokes
  let what: string | undefined
  let tries = 0
  const isEnough = async (candidate: readonly Stroke[]) => {
    const found = tries++ < longestSearch ? await play(workplace, candidate) : undefined
    if (found) {
      shortest = candidate.slice(0, found.count)
      what = found.what
    }
    return found !== undefined
  }
  for (let size = 4; size < strokes.length && !(await isEnough(strokes.slice(-size))); size *= 2);
  for (let size = Math.ceil(shortest.length / 2); size >= 1; size = Math.floor(size / 2))
    for (let start = shortest.length - size; start >= 0; start = Math.min(start, shortest.length) - size)
      await isEnough(shortest.toSpliced(start, size))
  return { strokes: shortest, what }
}

export interface Fault {
  seed: number
  keys: string
  what: string
}

/** What was first found to differ, as it is: nobody looks for the few keys that it takes. */
export const firstDifference = async (workplace: Workplace, seed: number, count: number) =>
  (await play(workplace, typing(seededChoices(seed), count, seed % 3 === 0)))?.what

/** One document's worth of typing. Nothing where all that was typed stands there. */
export async function type(workplace: Workplace, seed: number, count: number): Promise<Fault | undefined> {
  const strokes = typing(seededChoices(seed), count, seed % 3 === 0)
  const found = await play(workplace, strokes)
  if (!found) return undefined
  const typed = strokes.slice(0, found.count)
  console.log(`seed ${seed} differs after ${found.count} keys: … ${shown(typed.slice(-30))}\n  ${found.what}`)
  console.log('  Looking for the few keys that it takes.')
  const { strokes: few, what } = await shorten(workplace, typed)
  return what
    ? { seed, keys: shown(few), what }
    : { seed, keys: `… ${shown(typed.slice(-30))}`, what: `seen once: ${found.what}` }
}
