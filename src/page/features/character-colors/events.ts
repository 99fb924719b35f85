import { newParagraph, type OrderPath, storyElementName } from '#domain/document'
import type { Id } from '#domain/ids'
import { defineEvents, type EventContext } from '#page/core'

const characterOrder: OrderPath = ['document', 'outline', 'characters']

const keyOf = (name: string) => name.trim().toLowerCase()

function highlight({ read }: EventContext, names: ReadonlySet<string>) {
  const scriptId: Id | undefined = read('current-script-id')
  return scriptId
    ? ({
        dispatch: [['set-user-setting', { path: ['scripts', scriptId, 'highlightedCharacters'], value: names }]],
      } as const)
    : undefined
}

export const events = defineEvents({
  'toggle-character-highlight': (context, { name }) => {
    const names = new Set(context.read('highlighted-characters'))
    if (!names.delete(keyOf(name))) names.add(keyOf(name))
    return highlight(context, names)
  },
  'unselect-all-highlighted-characters': (context) => highlight(context, new Set()),
  'set-character-color': ({ db, newId }, { name, color }) => {
    const { paragraphs = {}, outline } = db.document ?? {}
    const ids = outline?.characters ?? []
    const known = ids.find((id) => paragraphs[id] && storyElementName(paragraphs[id]) === keyOf(name))
    if (known)
      return { docOps: [['set-fields', { id: known, old: { color: paragraphs[known]?.color }, new: { color } }]] }
    const after = ids.at(-1)
    const character = newParagraph('outline/character', { withId: newId(), title: { text: name.trim() }, color })
    return {
      docOps: [
        ['insert-paragraphs-after', { ...(after && { after }), orderPath: characterOrder, paragraphs: [character] }],
      ],
    }
  },
})
