import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    Skills: 'Leçons',
    Collaboration: 'Collaboration',
    Drafts: 'Versions',
  },
}
