/*
 * Maps English labels, used as keys, to their French wording.
 */
import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'Show Skills sidebar': 'Afficher les leçons',
    Skills: 'Leçons',
    Collaboration: 'Collaboration',
    Drafts: 'Versions',
  },
}
