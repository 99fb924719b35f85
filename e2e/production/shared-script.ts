import { newDocument, newParagraph } from '#domain/document'
import { type Id, newId } from '#domain/ids'
import type { CreateScriptAnswer, Invitation } from '#protocol'
import type { TestClient } from '#server/testing/client'

const lines = [
  ['scene', 'INT. TOLL HOUSE - DAY'],
  ['character', 'TOMAS'],
  ['dialogue', 'Forty years.'],
  ['scene', 'EXT. SEABED ROAD - NIGHT'],
  ['character', 'INES'],
  ['dialogue', 'The tide is early.'],
] as const

/** A script of two scenes with one role each, in a project of its own; whoever has the token writes along. */
export async function sharedScript(account: TestClient): Promise<{ draftId: Id; token: string }> {
  const document = newDocument(
    'velmorapro',
    lines.map(([kind, text]) => newParagraph(kind, { content: { text } })),
  )
  const { scriptId, draftId } = await account.post<CreateScriptAnswer>('/scripts', { edition: 'velmorapro', document })
  const projectId = newId()
  await account.request('create-project', { id: projectId, name: 'Estuary', scriptId })
  const { queryResults = [] } = await account.request('send-invitations', { projectId, role: 'author', link: {} })
  const [, invitation] = queryResults.find(([[branch]]) => branch === 'invitations')!
  return { draftId, token: (invitation as Invitation).token }
}
