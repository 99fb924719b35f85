import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'Understanding Document Basics': 'Les bases du document',
    'How to Use Blocks': 'Se servir des beats',
    'This film could not be loaded.': "Ce film n'a pas pu être chargé.",
  },
}
