import {
  defaultStatusLists,
  deleteStatus,
  reorderStatuses,
  type Statuses,
  saveStatus,
  statusList,
} from '#domain/statuses'
import type { Id } from '#protocol'
import {
  both,
  either,
  key as fieldName,
  id,
  list,
  oneOf,
  optional,
  record,
  type Shape,
  textUpTo,
  upTo,
} from '#protocol/shape'
import { color } from '#protocol/shapes/settings'
import { projectFor, scriptFor } from '../access'
import { call } from '../call'
import { fitting } from '../changes'
import type { Context } from '../context'
import { named } from '../names'
import { projectChanged, scriptChanged } from '../news'
import { invalid, notFound } from '../refusal'

type Owner = { projectId: Id } | { scriptId: Id }

interface KeptLists {
  lists: Statuses
  keep: (lists: Statuses) => void
}

/** A project's lists are those of all its scripts. */
function listsOf(context: Context, owner: Owner): KeptLists {
  const { store, accountId } = context
  const script = 'scriptId' in owner ? scriptFor(store, accountId, owner.scriptId, 'author') : undefined
  const projectId = 'projectId' in owner ? owner.projectId : script?.projectId
  if (projectId !== undefined) {
    const { info } = projectFor(store, accountId, projectId, 'author')
    return {
      lists: info.settings.statuses ?? defaultStatusLists,
      keep(statuses) {
        store.update('projects', projectId, { info: { ...info, settings: fitting({ ...info.settings, statuses }) } })
        projectChanged(context, projectId)
      },
    }
  }
  if (!script) throw notFound()
  const { id: scriptId, info } = script
  return {
    lists: info.settings.statuses ?? defaultStatusLists,
    keep(statuses) {
      store.update('scripts', scriptId, { info: { ...info, settings: fitting({ ...info.settings, statuses }) } })
      scriptChanged(context, script)
    },
  }
}

const key = both(fieldName, textUpTo(100))
const kind = oneOf('script', 'beat', 'draft')
const withOwner = <T>(shape: Shape<T>) => both(either(record({ projectId: id }), record({ scriptId: id })), shape)

const statusChange = withOwner(
  record({ kind, key, label: optional(textUpTo(100)), color: optional(color), icon: optional(textUpTo(100)) }),
)

export const statusCalls = [
  call('reorder-statuses', {
    params: withOwner(record({ kind, order: upTo(1000, list(key)) })),
    right: listsOf,
    run: (_context, { kind, order }, { lists, keep }) => keep(reorderStatuses(lists, kind, order)),
  }),
  call('add-status', {
    params: statusChange,
    right: listsOf,
    run(_context, { kind, key, label = '', color = 'gray', icon }, { lists, keep }) {
      // A second try finds it there.
      if (statusList(lists, kind).some((status) => status.key === key)) return
      keep(saveStatus(lists, kind, { key, label: named(label), color, ...(icon && { icon }) }))
    },
  }),
  call('update-status', {
    params: statusChange,
    right: listsOf,
    run(_context, { kind, key, label, color, icon }, { lists, keep }) {
      if (!statusList(lists, kind).some((status) => status.key === key)) throw invalid('This status was deleted.')
      const name = label === undefined ? {} : { label: named(label) }
      keep(saveStatus(lists, kind, { key, ...name, ...(color && { color }), ...(icon && { icon }) }))
    },
  }),
  call('delete-status', {
    params: withOwner(record({ kind, key })),
    right: listsOf,
    run: (_context, { kind, key }, { lists, keep }) => keep(deleteStatus(lists, kind, key)),
  }),
]
