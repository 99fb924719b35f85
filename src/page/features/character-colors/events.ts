import type { Id } from '#domain/ids'
import { describeElementOps } from '#domain/outline'
import { defineEvents, type EventContext, saveSetting, setting } from '#page/core'

const keyOf = (name: string) => name.trim().toLowerCase()

function highlight({ read }: EventContext, names: ReadonlySet<string>) {
  const scriptId: Id | undefined = read('current-script-id')
  return scriptId
    ? ({
        dispatch: [saveSetting(setting('scripts', scriptId, 'highlightedCharacters'), names)],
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
  'set-character-color': ({ db }, { name, color }) => ({
    docOps: describeElementOps(db, 'characters', name, { color }),
  }),
})
