import { AddMarkStep, RemoveMarkStep, ReplaceStep, type Step } from 'prosemirror-transform'
import { type RichText, subRichText } from '#domain/document'
import { completeTextOps, deleteOps, insertOps, type TextOp } from '#domain/operations'
import { sliceToContent } from './content'

const retain = (content: RichText, { from, to }: AddMarkStep, mark: string, value: unknown) =>
  completeTextOps(content, [{ pos: from, retain: to - from, attrs: { [mark]: value } }])

/** What one step of the editor does to a field's text, which is given as the steps before it left it. */
export function stepToTextOps(content: RichText, step: Step): TextOp[] {
  if (step instanceof ReplaceStep)
    return [
      ...deleteOps(step.from, subRichText(content, step.from, step.to - step.from)),
      ...insertOps(step.from, sliceToContent(step.slice)),
    ]
  if (step instanceof AddMarkStep) return retain(content, step, step.mark.type.name, step.mark.attrs['value'])
  if (step instanceof RemoveMarkStep) return retain(content, step, step.mark.type.name, undefined)
  throw new Error(`No matching clause: ${step.toJSON().stepType}`)
}
