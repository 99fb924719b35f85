import type { Id } from '#domain/ids'
import type { SpokenLine } from './lines'

/** Which elements are read out beside what people say. */
export type VocalizedElements = 'all' | 'scene' | 'dialogue'

const spokenKinds: Readonly<Record<VocalizedElements, ReadonlySet<string>>> = {
  all: new Set(['dual', 'dialogue', 'scene', 'action', 'shot', 'transition']),
  scene: new Set(['dual', 'dialogue', 'scene', 'action']),
  dialogue: new Set(['dual', 'dialogue']),
}

/** What is read of a whole script. */
export const readAloud = (lines: readonly SpokenLine[], vocalized: VocalizedElements = 'all'): SpokenLine[] =>
  lines.filter(({ kind }) => spokenKinds[vocalized].has(kind))

/** What is read of a script from a paragraph on. A cue stands for what is said below it. */
export function linesFrom(
  lines: readonly SpokenLine[],
  order: readonly Id[],
  startId: Id,
  { vocalized, sceneId }: { vocalized?: VocalizedElements; sceneId?: Id } = {},
): SpokenLine[] {
  const ahead = new Set(order.slice(Math.max(0, order.indexOf(startId))))
  return readAloud(lines, vocalized).filter(
    (line) => ahead.has(line.id) && (sceneId === undefined || line.sceneId === sceneId),
  )
}

/** One paragraph by itself, whatever it is; of a cue what is said below it. */
export function lineAt(lines: readonly SpokenLine[], order: readonly Id[], id: Id): SpokenLine | undefined {
  const ahead = new Set(order.slice(Math.max(0, order.indexOf(id))))
  return lines.find((line) => ahead.has(line.id))
}

/** The heading that the reading goes on from when a scene is skipped; of the first scene its own. */
export function neighbouringScene(
  order: readonly Id[],
  isHeading: (id: Id) => boolean,
  currentId: Id,
  direction: 'next' | 'previous',
): Id | undefined {
  const index = order.indexOf(currentId)
  if (direction === 'next') return order.slice(index + 1).find(isHeading)
  const before = order.slice(0, index + 1).filter(isHeading)
  return before.at(-2) ?? before.at(-1)
}
