import { newId } from '#domain/ids'
import { apiKeyPrefix, type Id } from '#protocol'
import { flag, id, optional, record, textUpTo, tuple } from '#protocol/shape'
import { onProject, projectFor } from '../access'
import { hashToken, newToken } from '../accounts/tokens'
import { call, query } from '../call'
import type { Context } from '../context'
import { projectChanged } from '../news'
import { notFound } from '../refusal'

const onKey = ({ store, accountId }: Context, { keyId }: { keyId: Id }) => {
  const key = store.find('apiKeys', keyId)
  if (!key) throw notFound()
  projectFor(store, accountId, key.projectId, 'admin')
  return key
}

export const apiKeyCalls = [
  call('create-api-key', {
    params: record({ projectId: id, enable: optional(flag) }),
    right: onProject('admin'),
    run(context, { projectId, enable }, { info }) {
      const { store, accountId } = context
      const key = apiKeyPrefix + newToken(32)
      const keyId = newId()
      store.insert('apiKeys', {
        id: keyId,
        keyHash: hashToken(key),
        projectId,
        makerId: accountId,
        createdAt: Date.now(),
      })
      if (enable) {
        store.update('projects', projectId, {
          info: { ...info, settings: { ...info.settings, apiSettings: { enabled: true } } },
        })
        projectChanged(context, projectId)
      }
      context.include(['apiKeys', keyId])
      return { key }
    },
  }),
  call('save-api-key-label', {
    params: record({ keyId: id, label: textUpTo(200) }),
    right: onKey,
    run(context, { keyId, label }) {
      context.store.update('apiKeys', keyId, { label })
      context.include(['apiKeys', keyId])
    },
  }),
  call('revoke-api-key', {
    params: record({ keyId: id }),
    right: onKey,
    run(context, { keyId }, { revokedAt = Date.now() }) {
      context.store.update('apiKeys', keyId, { revokedAt })
      context.include(['apiKeys', keyId])
    },
  }),
]

export const apiKeyQueries = [
  query('project-api-keys', tuple(record({ projectId: id })), (context, { projectId }) => {
    projectFor(context.store, context.accountId, projectId, 'admin')
    const keyIds = context.store.column('apiKeys', 'id', 'projectId = ? ORDER BY createdAt', projectId)
    context.include(...keyIds.map((keyId) => ['apiKeys', keyId] as const))
    return { keyIds }
  }),
]
