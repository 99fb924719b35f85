/*
 * Lets an account mark its own notifications and list them. The update names the changed records
 * through `context.changed`, and the query returns ids with the records included beside them.
 */
import { flag, id, list, optional, record, tuple, upTo } from '#protocol/shape'
import { signedIn } from '../access'
import { call, query } from '../call'
import { eachInTurn } from '../pace'
import { notificationIdsOf, notificationView } from '../views'

const marks = ['seen', 'bookmarked', 'archived'] as const

export const notificationCalls = [
  call('update-notifications', {
    params: record({
      ids: upTo(10_000, list(id)),
      changes: record({ seen: optional(flag), bookmarked: optional(flag), archived: optional(flag) }),
    }),
    right: signedIn,
    run(context, { ids, changes }) {
      const { store, accountId } = context
      // Only marks that were sent are written: `{ seen: true, archived: false }` becomes `{ seen:
      // 1, archived: 0 }` and leaves `bookmarked` as it was.
      const given = marks.filter((mark) => changes[mark] !== undefined)
      const fields = Object.fromEntries(given.map((mark) => [mark, changes[mark] ? 1 : 0]))
      // Repeated ids count once. Unknown ids and those of other accounts drop out silently, so the
      // rest of the request still goes through.
      const own = [...new Set(ids)].filter((own) => store.find('notifications', own)?.accountId === accountId)
      if (given.length === 0 || own.length === 0) return
      for (const notificationId of own) store.update('notifications', notificationId, fields)
      context.changed([accountId], ...own.map((notificationId) => ['notifications', notificationId] as const))
    },
  }),
]

export const notificationQueries = [
  query('notifications', tuple(), async (context) => {
    const { store, accountId, viewer } = context
    const views = await eachInTurn(notificationIdsOf(store, accountId), (each) => notificationView(viewer, each))
    // Notifications without a view are left out of both the records and the ids, which keeps the
    // two in step.
    const found = views.filter((notification) => notification !== undefined)
    context.includeRead(
      ...found.map((notification): [string[], unknown] => [['notifications', notification.id], notification]),
    )
    return { ids: found.map(({ id }) => id) }
  }),
]
