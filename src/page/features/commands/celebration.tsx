import { event, view } from '#page/core'
import { Confetti } from '#page/kit'

/** For whoever has something to celebrate. */
export const Celebration = view('commands/celebration', (_props, { dispatch }) => (
  <Confetti onEnd={() => dispatch(event('close-ui-flag', { key: 'confetti' }))} />
))
