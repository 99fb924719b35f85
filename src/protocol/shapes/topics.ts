import { anything, id, list, optional, path, type Shape, text, tuple, upTo } from '../shape'
import type { Changes, Topic } from '../terms'

export const topic: Shape<Topic> = {
  fault: (value) => list(id).fault(value) ?? ((value as string[]).length < 2 ? ': a topic expected' : undefined),
}

/** Paths, each with any value: whoever applies them says which paths there are. */
export const changes: Shape<Changes> = upTo(5000, list(tuple(path, anything, optional(text)))) as Shape<Changes>
