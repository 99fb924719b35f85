/*
 * Turns a named intrusion into one operation on the server's document and sends it from a second
 * client. The caller fetches the draft with `draft` and hands it to `act`, which builds the
 * operation from its document and names its version as the base. Line and offset must therefore
 * fit that same draft.
 */
import type { Document, Paragraph } from '#domain/document'
import { newId } from '#domain/ids'
import { insertOps, type ParagraphOp, splitParagraphOp } from '#domain/operations'
import type { Draft, Topic } from '#protocol'
import type { TestClient } from '#server/testing/client'
import type { Line, Place } from './plain-text'
import type { Intrusion } from './strokes'

/**
 * Lines in reading order, in the form in which the typist's text can be compared. A paragraph
 * without content counts as empty.
 */
export const linesOf = ({ order, paragraphs }: Document): Line[] =>
  order.map((id) => ({ kind: paragraphs[id]!.kind, text: paragraphs[id]!.content?.text ?? '' }))

/** Somebody else in the same draft, who works on the document as the server has it. */
export class OtherWriter {
  constructor(
    private readonly client: TestClient,
    private readonly draftId: string,
  ) {}

  draft = (): Promise<Draft> => this.client.query<Draft>('drafts', this.draftId)

  async act(what: Intrusion, { line, offset }: Place, { document, versionId }: Draft): Promise<void> {
    const topic: Topic = ['drafts', this.draftId]
    const op = this.operation(what, document, line, offset)
    await this.client.send('ops-message', { id: newId(), topic, baseId: versionId, ops: [[op]] })
  }

  /**
   * The place must suit the intrusion, as nothing is checked here: moving up needs a line above,
   * joining needs one below.
   */
  private operation(what: Intrusion, { order, paragraphs }: Document, line: number, offset: number): ParagraphOp {
    const at = (index: number): Paragraph => paragraphs[order[index]!]!
    const paragraph = at(line)
    const parentOrder = ['document', 'order']
    // Both cuts are the same operation; the offset already says on which side of the caret it
    // falls.
    if (what === 'cut before' || what === 'cut behind') return splitParagraphOp(parentOrder, paragraph, offset)
    if (what === 'write before')
      return ['change-content', { id: paragraph.id, parentOrder, textOps: [{ pos: offset, insert: '*' }] }]
    if (what === 'move up')
      return [
        'paragraphs/move',
        {
          ids: [paragraph.id],
          fromPath: parentOrder,
          fromAfter: order[line - 1]!,
          toPath: parentOrder,
          ...(line > 1 && { toAfter: order[line - 2]! }),
        },
      ]
    // What remains are the joins, and `line` is the upper of the two paragraphs. With "ab" above
    // "cd", the second text goes in at position 2.
    const second = at(line + 1)
    const joinPos = paragraph.content?.text.length ?? 0
    return [
      'merge',
      {
        target: paragraph.id,
        secondParagraph: second,
        parentOrder,
        joinOps: insertOps(joinPos, second.content ?? { text: '', ranges: [] }),
        joinPos,
      },
    ]
  }
}
