import { type ContextMenuItem, event, type Registries } from '#page/core'

export const saveKey = { mod: true, alt: true, keyCode: 65, keyLabel: 'a' }
export const historyKey = { mod: true, alt: true, keyCode: 72, keyLabel: 'h' }

/** In the menu of every paragraph. */
export const paragraphMenu = {
  alternates: {
    place: 20,
    item: ({ db, translate }, { id, kind }, _orderPath): ContextMenuItem | undefined =>
      kind === 'dual'
        ? undefined
        : {
            label: translate('alternates.alts', 'Alts'),
            icon: 'phosphor/cards',
            items: [
              {
                label: translate('alternates.show', 'Show Alts'),
                event: event('show-paragraph-history', { paragraphId: id, tab: 'alts', keepOpen: true }),
              },
              {
                label: translate('alternates.save', 'Save as Alt'),
                ...(db.appId === 'velmorapro' && { shortcut: saveKey }),
                event: event('alternate-create', { paragraphId: id }),
              },
              {
                label: translate('history.show', 'Show History'),
                shortcut: historyKey,
                event: event('show-paragraph-history', { paragraphId: id, tab: 'history', keepOpen: true }),
              },
            ],
          },
  },
} satisfies Partial<Registries['paragraphMenu']>
