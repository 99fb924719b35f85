import { type Paragraph, paragraphsOfOrder } from '#domain/document'
import type { Id } from '#domain/ids'
import {
  type AppDb,
  type ContextMenuItem,
  defineSubscriptions,
  event,
  type NoParams,
  type Registries,
} from '#page/core'

/** What can carry numbers of its own. */
export type Numbering = 'scenes' | 'dialogue'

declare module '#page/core' {
  interface Events {
    /**
     * Whatever has no number gets one that sorts between those of its neighbours; numbers that are there stay. `lasting`:
     * they are handed out, and nobody who takes back a word takes them away.
     */
    'assign-numbers': { lasting?: boolean }
    'assign-dialogue-numbers': NoParams
    'clear-scene-numbers': NoParams
    'clear-dialogue-numbers': NoParams
    /** Gives these paragraphs scene numbers, or takes them away where all have one; without ids, where the caret is. */
    'toggle-scene-numbering': { paragraphIds?: readonly Id[] }
  }
  interface Subscriptions {
    'number-counts': (numbering: Numbering) => { assigned: number; missing: number }
  }
}

export const numberField = { scenes: 'sceneNumber', dialogue: 'dialogueNumber' } as const

export const canHaveNumber: Readonly<Record<Numbering, (paragraph: Paragraph) => unknown>> = {
  scenes: ({ kind, sceneNumber }) => kind === 'scene' || sceneNumber,
  dialogue: ({ kind }) => kind === 'character' || kind === 'dual',
}

export const counted = (db: Pick<AppDb, 'document'>, counts: (paragraph: Paragraph) => unknown) =>
  paragraphsOfOrder(db).filter((paragraph) => counts(paragraph) && !paragraph.del)

/** Scene headings are numbered together; anything else can have a number of its own. */
export const paragraphMenu = {
  'scene-number': {
    place: 100,
    item: ({ db, read, translate }, { id, kind, sceneNumber }): ContextMenuItem | undefined =>
      db.appId === 'quorvel' || kind === 'scene'
        ? undefined
        : {
            label: sceneNumber
              ? translate('numbers.remove-one', 'Remove scene no.')
              : translate('numbers.add-one', 'Add scene number'),
            icon: 'phosphor/hash',
            disabled: !read('current-draft')?.mainDraft,
            event: event('toggle-scene-numbering', { paragraphIds: [id] }),
          },
  },
} satisfies Partial<Registries['paragraphMenu']>

export const subscriptions = defineSubscriptions({
  'number-counts': (numbering) => (subscribe) => {
    const all = counted({ document: subscribe('document') }, canHaveNumber[numbering])
    const assigned = all.filter((paragraph) => paragraph[numberField[numbering]] !== undefined).length
    return { assigned, missing: all.length - assigned }
  },
})
