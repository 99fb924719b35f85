import {
  cueParts,
  type Edition,
  type ElementKind,
  elementSets,
  elementShortcuts,
  nextElement,
  sceneHeadingStage,
  scenePrefixes,
} from '#domain/document'
import { wordEnd, wordStart } from '#page/editor/caret/words'
import type { Intrusion } from './strokes'

export interface Line {
  kind: ElementKind
  text: string
}

export interface Place {
  line: number
  offset: number
}

/**
 * What the page must do with a stroke. Some need a look at the page: how far the caret goes up or down is decided by the
 * width of letters. Where suggestions may be open, it depends on them what a key does, but not everything may happen. A
 * key whose outcome this text doesn't know isn't pressed.
 */
export type Outcome = 'known' | 'look' | 'offered' | 'unknown'

const speech: ReadonlySet<ElementKind> = new Set(['character', 'dialogue', 'parens'])
const prefixes = new Set(scenePrefixes.map((prefix) => prefix.trim().toLowerCase()))
const usualTransitions = ['CUT TO:', 'DISSOLVE TO:', 'FADE OUT.', 'FADE IN:']
const sentenceStart = /(?:^|(?:^|[^.…])[.?!]\s+)$/
/** The dot of "J. Harbour" ends no sentence. */
const initial = /(?:^|\s)(?:\p{L}\.)+\s+$/u
const shortcuts = elementShortcuts(elementSets.television)

const before = (a: Place, b: Place) => a.line < b.line || (a.line === b.line && a.offset < b.offset)
const same = (a: Place, b: Place) => a.line === b.line && a.offset === b.offset

/** What a writer believes to have written: lines of plain text and a caret, with the few rules that everybody learns. */
export class PlainText {
  lines: readonly Line[]
  anchor: Place = { line: 0, offset: 0 }
  head: Place = { line: 0, offset: 0 }
  /** An empty line is asked what it should become. */
  asks = false
  /** What stood there before, to which undo may lead. */
  past: (readonly Line[])[] = []
  future: (readonly Line[])[] = []
  /** Others took part: to what undo leads then, this text doesn't know. */
  shared = false
  /** The writer went to a suggestion with the arrows: now Enter takes it. */
  private isChoosing = false
  /** What went last, with nothing else in between: a capital alone comes back as it is typed. */
  private deleted: (Place & { text: string }) | undefined
  /** Where the caret goes up and down; nothing where only the page knows. */
  private column: number | undefined

  constructor(private readonly edition: Edition) {
    this.lines = [{ kind: edition === 'quorvel' ? 'title' : 'scene', text: '' }]
  }

  get isSelected(): boolean {
    return !same(this.anchor, this.head)
  }
  private get from(): Place {
    return before(this.anchor, this.head) ? this.anchor : this.head
  }
  private get to(): Place {
    return before(this.anchor, this.head) ? this.head : this.anchor
  }
  private get line(): Line {
    return this.lines[this.head.line]!
  }

  private at(line: number, offset: number | 'end' = 'end'): void {
    this.anchor = this.head = { line, offset: offset === 'end' ? this.lines[line]!.text.length : offset }
  }

  private replace(start: number, count: number, ...lines: Line[]): void {
    const next = this.lines.toSpliced(start, count, ...lines)
    if (JSON.stringify(next) === JSON.stringify(this.lines)) return
    this.past.push(this.lines)
    this.future = []
    this.lines = next
    this.deleted = undefined
  }

  /** Text in the place of what is selected. */
  write(text: string): void {
    const { from, to } = this
    const first = this.lines[from.line]!
    if (from.line === to.line) {
      this.replace(from.line, 1, {
        ...first,
        text: first.text.slice(0, from.offset) + text + first.text.slice(to.offset),
      })
      this.at(from.line, from.offset + text.length)
    } else this.replaceBlock(text)
  }

  /** Paragraphs that are selected whole go; what is left of the first and the last becomes one. */
  private replaceBlock(text: string, backwards = false): void {
    const { from, to } = this
    const [first, last] = [this.lines[from.line]!, this.lines[to.line]!]
    const count = to.line - from.line + 1
    const head = first.text.slice(0, from.offset)
    const tail = last.text.slice(to.offset)
    // An empty line in which a selection begins goes along; one at its end is only reached.
    const isFirstWhole = head === ''
    const isAll = count === this.lines.length && isFirstWhole
    const isLastWhole = tail === '' && (last.text !== '' || isAll)
    if (!isFirstWhole && !isLastWhole) {
      this.replace(from.line, count, { ...first, text: head + text + tail })
      this.at(from.line, from.offset + text.length)
    } else if (!isFirstWhole && from.offset < first.text.length) {
      this.replace(from.line, count, { ...first, text: head + text })
      this.at(from.line, from.offset + text.length)
    } else if (!isLastWhole && to.offset > 0) {
      this.replace(from.line, count, { ...last, text: text + tail })
      this.at(from.line, text.length)
    } else {
      // An end of which nothing was selected stays as it is.
      const start = isFirstWhole ? from.line : from.line + 1
      const end = isLastWhole ? to.line + 1 : to.line
      const everything = end - start === this.lines.length
      if (text || everything) {
        const empty = this.edition === 'quorvel' ? 'title' : 'action'
        this.replace(start, end - start, { kind: text ? this.lines[start]!.kind : empty, text })
        this.at(start)
        return
      }
      this.replace(start, end - start)
      const above = start - 1
      const below = start < this.lines.length ? start : -1
      const line = backwards ? (above >= 0 ? above : below) : below >= 0 ? below : above
      this.at(line, line === above ? 'end' : 0)
    }
  }

  /** Whether suggestions may be open at the end of the line: then Enter, Tab and the arrows belong to them. */
  private mayBeOffered(key: string): boolean {
    const { kind, text } = this.line
    if (this.head.offset < text.length) return false
    const typed = text.trim().toLowerCase()
    const begins = (options: readonly string[], query = typed) => {
      const found = new Set(
        options
          .map((option) => option.trim().toLowerCase())
          .filter((option) => option !== '' && option.startsWith(query)),
      )
      return found.size > 1 || (found.size === 1 && !found.has(query))
    }
    const others = this.lines.filter((line, index) => line.kind === kind && index !== this.head.line)
    if (kind === 'character') return begins(others.map((line) => cueParts(line.text).name))
    if (kind === 'transition') return text !== '' && begins([...usualTransitions, ...others.map((line) => line.text)])
    if (kind !== 'scene' || text === '') return false
    const { stage } = sceneHeadingStage(text)
    return stage !== 'location' || key !== 'Enter' || this.isChoosing
  }

  press(key: string): Outcome {
    const isVertical = /Arrow(Up|Down)$/.test(key)
    if (this.deleted?.line !== this.head.line) this.deleted = undefined
    if (!isVertical) this.column = this.head.offset
    const outcome = this.act(key)
    if (isVertical && !key.startsWith('Shift+')) this.column = undefined
    else if (!isVertical) this.column = this.head.offset
    this.isChoosing = outcome === 'offered' && isVertical
    return outcome
  }

  private act(key: string): Outcome {
    if (key.length === 1) return this.letter(key)
    const isArrow = /^(Shift\+)?(Arrow|Home|End)/.test(key)
    if (this.asks) {
      const isMarked = this.line.text !== ''
      if (isArrow) return 'unknown'
      if (key === 'Enter') {
        this.asks = false
        const kind = isMarked ? this.marked(this.line.text) : undefined
        if (kind) this.changeKind(kind, '')
        else this.insertLine(this.head.line + 1, this.line.kind)
        return 'known'
      }
      this.asks = false
      if (key === 'Escape' || (key === 'Backspace' && !isMarked)) return 'known'
    }
    const move = /^(Control\+)?(Shift\+)?Arrow(Left|Right)$/.exec(key)
    if (move) return this.sideways(move[3] === 'Left' ? -1 : 1, move[2] !== undefined, move[1] !== undefined)
    const reach = /^Shift\+Arrow(Up|Down)$/.exec(key)
    if (reach) return this.reach(reach[1] === 'Up' ? -1 : 1)
    if (key === 'Control+a') {
      this.at(this.lines.length - 1)
      this.anchor = { line: 0, offset: 0 }
      return 'known'
    }
    // How far a selection over several lines reaches can't be read off the page.
    if (isArrow) {
      if (key.startsWith('Shift+') || this.anchor.line !== this.head.line) return 'unknown'
      return this.mayBeOffered(key) ? 'offered' : 'look'
    }
    if (key === 'Control+z' || key === 'Control+y') return 'look'
    // Marks stand around the letters.
    if (key === 'Control+b' || key === 'Control+i') return 'known'
    if (key === 'Backspace') return this.erase(-1)
    if (key === 'Delete') return this.erase(1)
    if (key === 'Enter') return this.enter()
    if (key === 'Tab') return this.tab()
    if (key === 'Shift+Tab') return this.line.kind === 'character' ? this.tab() : 'known'
    return 'unknown'
  }

  private marked(text: string): ElementKind | undefined {
    return shortcuts.letters[text.toLowerCase()] ?? shortcuts.digits[text]
  }

  private letter(key: string): Outcome {
    const { kind, text } = this.line
    const isEmpty = text === ''
    const isScreenplay = this.edition !== 'quorvel'
    if (this.asks) this.asks = isEmpty && this.marked(key) !== undefined
    if (this.anchor.line !== this.head.line) {
      this.write(key)
      return 'known'
    }
    const { offset } = this.head
    if (key === '(' && isEmpty && kind !== 'parens' && speech.has(this.lines[this.head.line - 1]?.kind ?? '')) {
      this.changeKind('parens', '()', 1)
      return 'known'
    }
    const [before, behind] = [text.slice(0, offset), text.slice(offset)]
    if (key === '(' && !this.isSelected && before.endsWith('(') && /\(\((?!.*\))/.test(`${before}(${behind}`)) {
      this.write('())')
      this.at(this.head.line, offset + 1)
      return 'known'
    }
    const closesInstruction = behind.startsWith(')') && /\(\([^()]*\)?$/.test(before)
    if (key === ')' && !this.isSelected && ((kind === 'parens' && behind === ')') || closesInstruction)) {
      this.at(this.head.line, offset + 1)
      return 'known'
    }
    if (
      key === ' ' &&
      !this.isSelected &&
      isScreenplay &&
      (kind === 'action' || kind === 'character') &&
      offset === text.length &&
      prefixes.has(text.toLowerCase())
    ) {
      // Undo takes back the heading first, then the blank.
      this.write(key)
      this.changeKind('scene')
      return 'known'
    }
    const isStart = !this.isSelected && sentenceStart.test(before) && !initial.test(before)
    const capital = key.toUpperCase()
    const isRefused = this.deleted?.text === capital && this.deleted.offset === offset
    // Right after it, undo only takes back the capital.
    this.write(key)
    if (isStart && /[a-z]/.test(key) && !isRefused) {
      this.anchor = { line: this.head.line, offset }
      this.write(capital)
    }
    return 'known'
  }

  private changeKind(kind: ElementKind, text = this.line.text, offset: number | 'end' = 'end'): void {
    const was = this.line.kind
    const isBare = !text.startsWith('(') && !text.endsWith(')')
    const { line } = this.head
    if (kind === 'parens' && was !== 'parens' && isBare) {
      this.replace(line, 1, { kind, text: `(${text})` })
      this.at(line, text.length + 1)
    } else if (was === 'parens' && kind !== 'parens' && text.startsWith('(') && text.endsWith(')') && text.length > 1) {
      this.replace(line, 1, { kind, text: text.slice(1, -1) })
      this.at(line, Math.max(0, text.length - 1))
    } else {
      this.replace(line, 1, { kind, text })
      this.at(line, offset)
    }
  }

  private insertLine(index: number, kind: ElementKind): void {
    this.replace(index, 0, { kind, text: '' })
    this.at(index)
  }

  private tab(): Outcome {
    if (this.anchor.line !== this.head.line) return 'known'
    const { kind } = this.line
    if (this.mayBeOffered('Tab')) return 'offered'
    if (kind === 'action' || kind === 'character') this.changeKind(kind === 'action' ? 'character' : 'action')
    return 'known'
  }

  private enter(): Outcome {
    if (this.anchor.line !== this.head.line) {
      this.replaceBlock('')
      return 'known'
    }
    if (this.mayBeOffered('Enter')) return 'offered'
    const isProse = this.line.kind === 'general'
    if (this.line.text === '' && this.edition !== 'quorvel' && !isProse) {
      this.asks = true
      return 'known'
    }
    if (this.isSelected) this.write('')
    const { line, offset } = this.head
    const { kind, text } = this.line
    const rest = text.slice(offset)
    if (rest.trim() === '' || (kind === 'parens' && rest === ')'))
      this.insertLine(line + 1, nextElement(kind, this.edition))
    else if (offset === 0) {
      this.replace(line, 0, { kind: isProse || this.edition === 'quorvel' ? 'general' : 'action', text: '' })
      this.at(line + 1, 0)
    } else {
      // The new line begins with a word.
      const word = rest.trimStart()
      this.replace(line, 1, { kind, text: text.slice(0, text.length - word.length) }, { kind, text: word })
      this.at(line + 1, 0)
    }
    return 'known'
  }

  private delete(): void {
    const { from, to, deleted: last } = this
    const text = this.line.text.slice(from.offset, to.offset)
    this.write('')
    if (last?.offset === to.offset) this.deleted = { ...from, text: text + last.text }
    else this.deleted = { ...from, text: last?.offset === from.offset ? last.text + text : text }
  }

  private erase(by: 1 | -1): Outcome {
    if (this.anchor.line !== this.head.line) {
      this.replaceBlock('', by < 0)
      return 'known'
    }
    if (this.isSelected) {
      this.delete()
      return 'known'
    }
    const { line, offset } = this.head
    const { kind, text } = this.line
    const isEdge = offset === (by < 0 ? 0 : text.length)
    const isOnlyBrackets = by < 0 && kind === 'parens' && ['()', '(', ')'].includes(text) && offset > 0
    if (!isEdge && !isOnlyBrackets) {
      this.anchor = { line, offset: offset + by }
      this.delete()
      return 'known'
    }
    const other = line + by
    if (by > 0 && !this.lines[other]) return 'known'
    if (isOnlyBrackets || text === '') {
      if (this.lines.length < 2) return 'known'
      const target = this.lines[other] ? other : line - by
      this.replace(line, 1)
      this.at(target > line ? target - 1 : target, target < line ? 'end' : 0)
      return 'known'
    }
    if (!this.lines[other]) return 'known'
    this.join(Math.min(line, other))
    return 'known'
  }

  private join(upper: number): void {
    const [first, second] = [this.lines[upper]!, this.lines[upper + 1]!]
    this.replace(upper, 2, { kind: first.kind, text: first.text + second.text })
    this.at(upper, first.text.length)
  }

  private sideways(by: 1 | -1, extend: boolean, isWord: boolean): Outcome {
    if (!extend && !isWord && this.isSelected) {
      const { line, offset } = by < 0 ? this.from : this.to
      this.at(line, offset)
      return 'known'
    }
    const step = (text: string, offset: number) =>
      isWord ? (by < 0 ? wordStart : wordEnd)(text, offset) : Math.max(0, Math.min(offset + by, text.length))
    const { line, offset } = this.head
    const text = this.line.text
    const next = this.lines[line + by]
    const isOverLines = extend || this.anchor.line !== line
    const isWithin = by < 0 ? offset > 0 : offset < text.length
    // Within a line the browser decides what a word is.
    if (isWord && isWithin && this.anchor.line === line) return 'look'
    // Not every version of the browser takes "walks.The" for one word.
    if (isWord && isOverLines && [text, next?.text ?? ''].some((each) => /\p{L}\.\p{L}/u.test(each))) return 'unknown'
    let head: Place
    if (isWithin) head = { line, offset: step(text, offset) }
    else if (!next) head = this.head
    else {
      const edge = by < 0 ? next.text.length : 0
      head = { line: line + by, offset: isOverLines ? step(next.text, edge) : edge }
    }
    this.head = head
    if (!extend) this.anchor = head
    return 'known'
  }

  /** Selects a line up or down. Only among short lines of one kind in a typewriter face it is clear how far. */
  private reach(by: 1 | -1): Outcome {
    const { line, offset } = this.head
    const [here, next] = [this.line, this.lines[line + by]]
    const isPlain = ({ text }: Line) => /^[ -~]{0,15}$/.test(text)
    if (this.edition === 'quorvel' || !isPlain(here) || this.column === undefined) return 'unknown'
    if (next && (next.kind !== here.kind || !isPlain(next))) return 'unknown'
    const { column } = this
    if (next) this.head = { line: line + by, offset: Math.min(column, next.text.length) }
    else this.head = { line, offset: by < 0 ? 0 : Math.max(offset, here.text.length) }
    return 'known'
  }

  /** The caret where the page has it, also after a press. */
  put(line: number, anchor: number, head = anchor): void {
    this.anchor = { line, offset: anchor }
    this.head = { line, offset: head }
    if (this.column !== undefined) this.column = head
  }

  /** A suggestion completes what was typed, and may begin the next line. Everything else stays. */
  allows(lines: readonly Line[], key: string): boolean {
    const { line } = this.head
    const typed = this.line.text.trim().toLowerCase()
    const added = lines.length - this.lines.length
    const isSame = (a: readonly Line[], b: readonly Line[]) => JSON.stringify(a) === JSON.stringify(b)
    if (/Arrow|Home|End/.test(key)) return isSame(lines, this.lines)
    return (
      (added === 0 || added === 1) &&
      isSame(lines.slice(0, line), this.lines.slice(0, line)) &&
      isSame(lines.slice(line + 1 + added), this.lines.slice(line + 1)) &&
      lines[line]!.text.trimStart().toLowerCase().startsWith(typed) &&
      (added === 0 || lines[line + 1]!.text === '')
    )
  }

  /** Takes over what the page has made of it. */
  take(lines: readonly Line[]): void {
    // A name that was offered stands there before the line that Enter begins behind it; undo goes the same way.
    if (lines.length === this.lines.length + 1)
      this.replace(0, this.lines.length, ...lines.toSpliced(this.head.line + 1, 1))
    this.replace(0, this.lines.length, ...lines)
  }

  /** The same text, or one that stood there before or after it. */
  travel(lines: readonly Line[], back: boolean): boolean {
    const key = JSON.stringify(lines)
    if (key === JSON.stringify(this.lines)) return true
    const [from, to] = back ? [this.past, this.future] : [this.future, this.past]
    const found = from.findLastIndex((each) => JSON.stringify(each) === key)
    if (found < 0) return false
    to.push(this.lines, ...from.slice(found + 1).reverse())
    from.splice(found)
    this.lines = lines
    return true
  }

  /** What somebody else does around the caret, as far as it is possible here. The caret stays beside its letters. */
  intrude(what: Intrusion): { line: number; offset: number } | undefined {
    if (this.isSelected || this.asks) return undefined
    const { line, offset } = this.head
    const { kind, text } = this.line
    const isSpeech = kind === 'parens'
    if (isSpeech) return undefined
    const cut = (at: number) => {
      this.replace(line, 1, { kind, text: text.slice(0, at) }, { kind, text: text.slice(at) })
      this.at(offset > at ? line + 1 : line, offset > at ? offset - at : offset)
      return { line, offset: at }
    }
    const done = () => {
      if (what === 'cut before' && offset > 3) return cut(offset - 3)
      if (what === 'cut behind' && offset < text.length - 3) return cut(offset + 3)
      if (what === 'join above' && line > 0 && offset > 0) {
        const above = this.lines[line - 1]!.text.length
        this.join(line - 1)
        this.at(line - 1, above + offset)
        return { line: line - 1, offset: 0 }
      }
      if (what === 'join below' && this.lines[line + 1] && offset < text.length) {
        this.join(line)
        this.at(line, offset)
        return { line, offset: 0 }
      }
      if (what === 'write before' && offset > 3) {
        this.replace(line, 1, { kind, text: `${text.slice(0, 1)}*${text.slice(1)}` })
        this.at(line, offset + 1)
        return { line, offset: 1 }
      }
      if (what === 'move up' && line > 0) {
        this.replace(line - 1, 2, this.lines[line]!, this.lines[line - 1]!)
        this.at(line - 1, offset)
        return { line, offset: 0 }
      }
      return undefined
    }
    const place = done()
    if (place) this.shared = true
    return place
  }
}
