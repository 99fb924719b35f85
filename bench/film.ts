import { resetOps } from '#domain/compare'
import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { Draft } from '#protocol'
import type { TestClient } from '#server/testing/client'

/** Makes the project's schedule say what this one says, and tells in which draft it is. */
export async function storeSchedule(client: TestClient, projectId: Id, schedule: Document): Promise<Id> {
  const { draftId } = await client.request('create-schedule', { projectId })
  const { document, versionId: baseId } = await client.query<Draft & { document: Document }>('drafts', draftId)
  await client.send('apply-ops', { topic: ['drafts', draftId], baseId, ops: resetOps(schedule, document) })
  return draftId
}
