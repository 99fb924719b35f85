import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'Color of %1': 'Couleur de %1',
    'Characters appear here as you write them.': 'Les personnages apparaissent ici à mesure que vous les écrivez.',
  },
}
