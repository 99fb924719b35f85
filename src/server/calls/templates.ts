/*
 * Lets accounts keep templates, list them by kind and read one by its share token. Renaming and
 * archiving get their row from `own`, which has settled whose it is; creating checks that itself,
 * since the id may be new. Archiving only stamps the row, so the same create call can bring it
 * back. The calls that write then report the template and 'deskData' as changed.
 */
import { newId } from '#domain/ids'
import type { Id, TemplateSource } from '#protocol'
import { freshId, id, object, oneOf, optional, record, type Shape, tuple } from '#protocol/shape'
import { member } from '../access'
import { newToken } from '../accounts/tokens'
import { call, query } from '../call'
import { fittingAmong } from '../changes'
import type { Context } from '../context'
import { name, named } from '../names'
import { notFound } from '../refusal'
import { templateOf, templatesOf } from '../views'

/**
 * A missing template and somebody else's end in the same refusal, so the answer doesn't tell
 * whether the id exists. The row returned here reaches `run` as its third argument.
 */
const own = ({ store, accountId }: Context, { templateId }: { templateId: Id }) => {
  const template = store.find('templates', templateId)
  if (template?.accountId !== accountId) throw notFound()
  return template
}

const newTemplate = record({
  id: optional(freshId),
  name,
  kind: oneOf('outline', 'format', 'notes'),
  source: optional(object as Shape<TemplateSource>),
  format: optional(object),
  meta: optional(object),
})

export const templateCalls = [
  call('create-template', {
    params: newTemplate,
    right: member,
    run(context, { id: templateId = newId(), name, kind, source, format, meta }, account) {
      const { store } = context
      const known = store.find('templates', templateId)
      if (known && known.accountId !== account.id) throw notFound()
      // For a template that is already there, its stored data counts, and the name, kind and
      // content sent along are ignored.
      const data = known?.data ?? { format, data: { source, meta } }
      // Measured only where the list grows, by a new row or by one that leaves the archive. A
      // repeated call for a template in use writes nothing.
      if (!known || known.archivedAt)
        fittingAmong(context, ['templates', 'data'], 'accountId = ? AND archivedAt IS NULL', [account.id], data)
      if (!known) {
        store.insert('templates', {
          id: templateId,
          accountId: account.id,
          name: named(name),
          kind,
          shareToken: newToken(),
          createdAt: Date.now(),
          data,
        })
      }
      // One that came by a link, was deleted and is taken again.
      else if (known.archivedAt) store.update('templates', templateId, { archivedAt: undefined })
      context.changed([account.id], ['templates', templateId], ['deskData'])
    },
  }),
  call('rename-template', {
    params: record({ templateId: id, name }),
    right: own,
    run(context, { templateId, name }, { accountId }) {
      context.store.update('templates', templateId, { name: named(name) })
      context.changed([accountId], ['templates', templateId], ['deskData'])
    },
  }),
  call('archive-template', {
    params: record({ templateId: id }),
    right: own,
    // The default steps in only for a template still in use, so archiving twice keeps the first
    // time.
    run(context, { templateId }, { accountId, archivedAt = Date.now() }) {
      context.store.update('templates', templateId, { archivedAt })
      context.changed([accountId], ['templates', templateId], ['deskData'])
    },
  }),
]

export const templateQueries = [
  query('templates', tuple(), (context) => {
    const ids = (kind: 'outline' | 'notes' | 'format') => templatesOf(context.viewer, kind).map(({ id }) => id)
    const lists = { outline: ids('outline'), notes: ids('notes'), format: ids('format') }
    context.include(...Object.values(lists).flatMap((list) => list.map((each) => ['templates', each] as const)))
    return lists
  }),
  query('templates-by-token', tuple(id), ({ store }, token) => {
    // Archiving ends the sharing. A template that is taken back is found by its old token again,
    // as only `archivedAt` was touched.
    const template = store.first('templates', 'shareToken = ? AND archivedAt IS NULL', token)
    if (!template) throw notFound()
    return templateOf(template)
  }),
]
