import type { Id } from '#domain/ids'
import type { ResourceUse } from '#domain/schedule'
import type { Subscribe } from '#page/core'
import './types'

const notUsed: ResourceUse = { stripIds: [], dayIds: [] }

/** Where a board needs a resource. */
export const useOf = (subscribe: Subscribe, boardId: Id, id: Id): ResourceUse =>
  subscribe('resource-use', boardId).get(id) ?? notUsed
