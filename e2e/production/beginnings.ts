/*
 * Builds the starting points of production journeys by requests of a TestClient, so that the
 * browser has little more to do than open the result. For a shared script, the script is posted
 * first, a project is created around its scriptId, and an invitation to that project gives the
 * token with which others join. A scheduled film goes another way: a project without a script, a
 * schedule draft made for it, and the film sent into that draft as ops.
 */
import type { Browser, Page } from '@playwright/test'
import { resetOps } from '#domain/compare'
import { type Document, newDocument, newParagraph } from '#domain/document'
import { type Id, newId } from '#domain/ids'
import type { CreateScriptAnswer, Draft, Invitation, Project } from '#protocol'
import type { TestClient } from '#server/testing/client'
import { paragraphs, signUp } from '../people'

// What production journeys begin with: a script, a project, a film that is scheduled already.

type Lines = readonly (readonly [kind: string, text: string])[]

export const writtenScript = (account: TestClient, lines: Lines): Promise<CreateScriptAnswer> =>
  account.post<CreateScriptAnswer>('/scripts', {
    edition: 'velmorapro',
    document: newDocument(
      'velmorapro',
      lines.map(([kind, text]) => newParagraph(kind, { content: { text } })),
    ),
  })

/** Whoever has this token comes into the project. */
export async function invitationTo(account: TestClient, projectId: Id, role: 'author' | 'readonly' = 'author') {
  const { queryResults = [] } = await account.request('send-invitations', { projectId, role, link: {} })
  // A result is a pair of path and value, and the first part of the path names the branch. Without
  // an entry for invitations the destructuring throws here.
  const [, invitation] = queryResults.find(([[branch]]) => branch === 'invitations')!
  return (invitation as Invitation).token
}

/** A script in a project of its own; whoever has the token writes along. */
export async function scriptToShare(account: TestClient, lines: Lines): Promise<{ draftId: Id; token: string }> {
  const { scriptId, draftId } = await writtenScript(account, lines)
  const projectId = newId()
  await account.request('create-project', { id: projectId, name: 'Estuary', scriptId })
  return { draftId, token: await invitationTo(account, projectId) }
}

/**
 * Tomas speaks in the first scene and Ines in the second, so moving one scene shows in the days of
 * one role.
 */
const lines = [
  ['scene', 'INT. TOLL HOUSE - DAY'],
  ['character', 'TOMAS'],
  ['dialogue', 'Forty years.'],
  ['scene', 'EXT. SEABED ROAD - NIGHT'],
  ['character', 'INES'],
  ['dialogue', 'The tide is early.'],
] as const

/** One of two scenes with one role each, open. */
export async function sharedScript(
  browser: Browser,
  baseURL: string,
): Promise<{ page: Page; draftId: Id; token: string }> {
  let [draftId, token] = ['', '']
  const page = await signUp(browser, baseURL, 'ada', async (account) => {
    ;({ draftId, token } = await scriptToShare(account, lines))
  })
  await page.goto(`/drafts/${draftId}`)
  await paragraphs(page).first().waitFor()
  return { page, draftId, token }
}

/** A project whose film is scheduled already. Its people and things stand in the project's own categories. */
export async function scheduledFilm(account: TestClient, film: Document): Promise<{ projectId: Id; draftId: Id }> {
  const projectId = newId()
  await account.request('create-project', { id: projectId, name: 'Estuary Plays' })
  const { settings } = await account.query<Project>('projects', projectId)
  // Leads from a kind to the id that this project gave the tag. Tags without a kind are left out;
  // of two with the same kind the later one wins.
  const categories = Object.fromEntries(
    Object.values(settings.production.tags).flatMap(({ id, kind }) => (kind ? [[kind, id]] : [])),
  )
  const placed = Object.values(film.paragraphs).map((paragraph) => {
    // A paragraph without a tagType looks up 'undefined', finds no category and goes through as it
    // is.
    const category = categories[String(paragraph['tagType'])]
    return [paragraph.id, category ? { ...paragraph, category } : paragraph]
  })
  const { draftId } = await account.request('create-schedule', { projectId })
  // The ops below are made against this document, so its versionId has to go along as baseId.
  const { document, versionId: baseId } = await account.query<Draft & { document: Document }>('drafts', draftId)
  const format = { ...film.format, scheduleSettings: { setupComplete: true } } as Document['format']
  const ops = resetOps({ ...film, format, paragraphs: Object.fromEntries(placed) }, document)
  await account.connect()
  await account.send('apply-ops', { topic: ['drafts', draftId], baseId, ops })
  return { projectId, draftId }
}
