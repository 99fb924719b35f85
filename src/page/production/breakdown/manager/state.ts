import type { Category, Tagging } from '#domain/breakdown'
import type { Id } from '#domain/ids'
import { at, defineSubscriptions } from '#page/core'
import {
  byItsName,
  type ElementRow,
  elementRows,
  type Filter,
  nothingSelected,
  type Selection,
  type Sort,
} from './rows'

/** What somebody looks at in the manager, and how. */
export interface ManagerView extends Filter {
  categoryId?: Id
  sort?: Sort
  selection?: Selection
  /** The thing that is open in place of the list. */
  openId?: Id
  /** The category whose name is being written. */
  namedId?: Id
}

/** What the manager shows of it now. */
export interface ShownElements extends Filter {
  category: Category | undefined
  /** The others that there are. */
  others: readonly Category[]
  sort: Sort
  rows: readonly ElementRow[]
  opened: Tagging | undefined
  selection: Selection
  /** What is merged or goes to another category: the open one, or those that are selected. */
  chosenIds: readonly Id[]
}

declare module '#page/core' {
  interface Subscriptions {
    'elements-manager': () => ManagerView | undefined
    'shown-elements': () => ShownElements
  }
}

export const subscriptions = defineSubscriptions({
  'elements-manager': () => at('ui', 'elementsManager'),
  'shown-elements': () => (subscribe) => {
    const { categoryId, openId, sort = byItsName, text, sceneId, ...view } = subscribe('elements-manager') ?? {}
    const breakdown = subscribe('breakdown')
    const enabled = subscribe('breakdown-tags').filter(({ disabled }) => !disabled)
    const asked = openId === undefined ? undefined : subscribe('tagging-by-id', openId)
    const opened = asked && breakdown?.places.has(asked.id) ? asked : undefined
    const category = enabled.find(({ id }) => id === (opened?.category ?? categoryId)) ?? enabled[0]
    const ofCategory = subscribe('taggings').filter((tagging) => tagging.category === category?.id)
    const scenes = subscribe('ids-of-kind', 'scene') ?? []
    const rows = breakdown ? elementRows(breakdown, ofCategory, scenes, sort, { text, sceneId }) : []
    const { ids, anchor } = view.selection ?? nothingSelected
    const selected = rows.flatMap(({ tagging: { id } }) => (ids.has(id) ? [id] : []))
    return {
      category,
      others: enabled.filter((each) => each !== category),
      sort,
      text,
      sceneId,
      rows,
      opened,
      selection: {
        ids: new Set(selected),
        anchor: rows.some(({ tagging }) => tagging.id === anchor) ? anchor : undefined,
      },
      chosenIds: opened ? [opened.id] : selected,
    }
  },
})
