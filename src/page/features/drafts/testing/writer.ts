import type { Document, Paragraph } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { pick, type Random } from './random'

/** Where made letters begin: each is typed once, so each can be looked for. */
const firstLetter = 0x4e00

export const paragraphId = (number: number) => `00000000-0000-4000-8000-${String(number).padStart(12, '0')}`

/** Makes edits as several people would, each on the document that they see. */
export class Writer {
  #letters = 0
  #paragraphs = 0

  constructor(
    private readonly random: Random,
    /** Only edits that take nothing away. */
    private readonly keepsAll: boolean,
  ) {}

  get letters(): string[] {
    return Array.from({ length: this.#letters }, (_, index) => String.fromCharCode(firstLetter + index))
  }

  edit({ order, paragraphs }: Document): ParagraphOp[] {
    const { random } = this
    if (order.length === 0) return [this.#newParagraph(undefined)]
    const place = random(order.length)
    const id = order[place]!
    const { text } = paragraphs[id]!.content!
    const pos = random(text.length + 1)
    const kind = random(this.keepsAll ? 16 : 20)
    if (kind < 9) {
      const insert = String.fromCharCode(firstLetter + this.#letters++)
      return [['change-content', { id, textOps: [{ pos, insert }] }]]
    }
    if (kind < 11) return [this.#split(id, text, pos)]
    if (kind === 11) return [this.#newParagraph(id)]
    if (kind === 12 && order.length > 1) return [this.#move(order)]
    if (kind === 13) return [['set-fields', { id, old: {}, new: { color: pick(random, ['red', 'blue', undefined]) } }]]
    const second = paragraphs[order[place + 1] ?? '']
    if (kind < 16) return second ? [merge(paragraphs[id]!, second)] : []
    if (kind < 19) {
      const gone = text.slice(pos, pos + 2)
      return gone ? [['change-content', { id, textOps: [{ pos, delete: gone }] }]] : []
    }
    return [['remove-paragraphs-after', { paragraphs: [paragraphs[id]!] }]]
  }

  #id = () => paragraphId(++this.#paragraphs + 3)

  #newParagraph(after: string | undefined): ParagraphOp {
    const paragraph = { id: this.#id(), kind: 'action', content: { text: '' } }
    return ['insert-paragraphs-after', { after, paragraphs: [paragraph] }]
  }

  #split(id: string, text: string, pos: number): ParagraphOp {
    const rest = text.slice(pos)
    const secondParagraph = { id: this.#id(), kind: 'action', content: { text: rest } }
    return ['split', { id, cutOps: rest ? [{ pos, delete: rest }] : [], secondParagraph }]
  }

  #move(order: readonly string[]): ParagraphOp {
    const id = pick(this.random, order)
    const toAfter = pick(this.random, [undefined, ...order.filter((other) => other !== id)])
    return ['paragraphs/move', { ids: [id], toAfter }]
  }
}

function merge({ id, content }: Paragraph, second: Paragraph): ParagraphOp {
  const text = second.content!.text
  const joinOps = text ? [{ pos: content!.text.length, insert: text }] : []
  return ['merge', { target: id, secondParagraph: second, joinOps }]
}
