import { view } from '#page/core'
import type { Text } from './content'

/** A text in which **what matters** is bold. */
export const Words = view<{ text: Text }>('skills/words', ({ text }, { translate }) =>
  translate(...text)
    .split('**')
    .map((part, place) => (place % 2 === 1 ? <b key={place}>{part}</b> : part)),
)
