/*
 * Checks through a test server what a new script takes over from a template or from another
 * script: text with its variables filled, page format, beats, notes and the logo of the title
 * page. Scripts are made by the same `/scripts` request throughout, and the resulting draft is
 * then queried to see what arrived. Each test signs up its own accounts and makes its own
 * templates, so none depends on what another left behind.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph, paragraphPlainText } from '#domain/document'
import { newId } from '#domain/ids'
import type { CreateScriptAnswer, Draft, Template } from '#protocol'
import type { TestClient } from '../testing/client'
import { refusal, testServer } from '../testing/server'

const server = testServer()

const create = (client: TestClient, asked: object) =>
  client.post<CreateScriptAnswer>('/scripts', { edition: 'velmorapro', ...asked })

/**
 * Gets the token out of the answer to a rename, whose `queryResults` pair a `[branch, id]` topic
 * with its new value. The template is really called "Plan" afterwards, so a test that cares about
 * another name can't use this as it is.
 */
async function tokenOf(client: TestClient, templateId: string) {
  const { queryResults } = await client.request('rename-template', { templateId, name: 'Plan' })
  const [, template] = queryResults!.find(([[branch, id]]) => branch === 'templates' && id === templateId)!
  return (template as Template).shareToken
}

async function texts(client: TestClient, draftId: string) {
  const { document } = await client.query<Draft>('drafts', draftId)
  return document.order.map((id) => paragraphPlainText(document.paragraphs[id]!))
}

test('a script begins with a template’s text, its variables filled, and its look', async () => {
  const mara = await server.signUp('mara@example.com')
  const templateId = newId()
  // Page size sits under `document` and is expected in the draft's document; `introPages` sits
  // under `draft`, the part meant for draft settings, and isn't checked below.
  const source = {
    script: [newParagraph('scene', { content: { text: 'EXT. {{town}}' } })],
    format: { document: { format: { page: { paperSize: 'a4' } } }, draft: { page: { introPages: 2 } } },
  }
  await mara.request('create-template', { id: templateId, name: 'Episode', kind: 'outline', source })
  const { draftId } = await create(mara, { templateId, templateData: { town: 'Bodø' }, meta: { title: 'One' } })
  expect(await texts(mara, draftId)).toEqual(['EXT. Bodø'])
  expect((await mara.query<Draft>('drafts', draftId)).document.format).toEqual({ page: { paperSize: 'a4' } })
  // Without `templateData` the placeholder stays in the text as written, rather than becoming
  // empty or failing.
  expect(await texts(mara, (await create(mara, { templateId })).draftId)).toEqual(['EXT. {{town}}'])

  const stranger = await server.signUp('jonas@example.com')
  // Knowing the id of somebody else's template isn't enough; the answer is the same as for one
  // that doesn't exist.
  await expect(create(stranger, { templateId })).rejects.toMatchObject(refusal('not-found'))
})

test('a template brings the plan of a story and its notes, and goes to others by its link', async () => {
  const mara = await server.signUp('mara@example.com')
  const beat = newParagraph('outline/beat', { title: { text: 'The {{thing}}' } })
  const inner = newParagraph('general', { content: { text: 'Ask {{who}}.' } })
  // Notes are handed over as a flat list, and nesting is told by `order` alone: `inner` stands
  // beside `note` in the source but belongs inside it.
  const note = newParagraph('document/note', { title: { text: 'Research' }, order: [inner.id] })
  const templateId = newId()
  const source = { beats: [beat], notes: [note, inner] }
  await mara.request('create-template', { id: templateId, name: 'Plan', kind: 'outline', source })
  const { shareToken } = await mara.query<Template>('templates-by-token', await tokenOf(mara, templateId))

  const jonas = await server.signUp('jonas@example.com')
  const { name, kind, data } = await jonas.query<Template>('templates-by-token', shareToken)
  const copyId = newId()
  // Jonas reads the template by its token but makes scripts from a copy under his own id, since
  // the id of Mara's would be refused as in the test above.
  await jonas.request('create-template', { id: copyId, name, kind, ...data })
  const { draftId } = await create(jonas, { templateId: copyId, templateData: { thing: 'letter', who: 'Tomas' } })
  const { document } = await jonas.query<Draft>('drafts', draftId)
  const [heading] = document.order.map((id) => document.paragraphs[id]!)
  // The source has beats but no script text, so the scene heading must have been made for the
  // beat, and its `beatId` ties the two together.
  expect(heading).toMatchObject({ kind: 'scene', beatId: document.outline!.beats![0] })
  expect(document.paragraphs[heading!.beatId!]!.title).toEqual({ text: 'The letter' })
  const [own] = document.notes!.map((id) => document.paragraphs[id]!)
  expect(own!.order!.map((id) => paragraphPlainText(document.paragraphs[id]!))).toEqual(['Ask Tomas.'])
})

// 7 isn't a string at all, while "constructor" is a name that plain objects inherit, so looking it
// up among known kinds with a bare property access would seem to succeed.
test.each([7, 'constructor'])('a template that makes no document makes none: kind %s', async (kind) => {
  const mara = await server.signUp('mara@example.com')
  const templateId = newId()
  const source = { script: [{ id: newId(), kind }] }
  await mara.request('create-template', { id: templateId, name: 'Broken', kind: 'outline', source })
  // Creating the template goes through even with a bad kind; the refusal comes only when a script
  // is to be made from it.
  await expect(create(mara, { templateId })).rejects.toMatchObject(refusal('bad-request'))
})

test('a copy of a script has its pictures and its logo, also when the original is gone', async () => {
  const mara = await server.signUp('mara@example.com')
  const { scriptId, draftId } = await create(mara, { document: newDocument('velmorapro') })
  const dot = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
  const file = new File([new Uint8Array(Buffer.from(dot, 'base64'))], 'dot.png')
  const { imageKey } = await mara.request('upload-image', { scriptId, purpose: 'shot' } as never, file)
  const logo = { imageKey, scriptId }
  await mara.request('update-draft-settings', { draftId, changes: [[['titlePage'], { image: logo }]] })
  const copy = await create(mara, { scriptId, meta: { title: 'Copy' } })
  // The picture keeps its key but is asked for under the id of the copy, which shows that the copy
  // has it in its own right.
  const response = await mara.fetch(`/images/scripts/${copy.scriptId}/${imageKey}`)
  expect(response.status).toBe(200)
  // The logo was set with the id of the first script, so finding the id of the copy here proves
  // that it was rewritten on the way.
  const own = { settings: { titlePage: { image: { imageKey, scriptId: copy.scriptId } } } }
  expect(await mara.query('draft-info', copy.draftId)).toMatchObject(own)

  // Anybody can write a template that names somebody else's picture.
  const templateId = newId()
  const source = { format: { draft: { titlePage: { image: logo } } } }
  await mara.request('create-template', { id: templateId, name: 'Borrowed', kind: 'format', source })
  const begun = await create(mara, { templateId })
  // The key survives, but the script id is that of the new script, to which nothing was uploaded.
  // The logo therefore points at a picture that isn't there instead of at the one in Mara's first
  // script.
  const missing = { settings: { titlePage: { image: { imageKey, scriptId: begun.scriptId } } } }
  expect(await mara.query('draft-info', begun.draftId)).toMatchObject(missing)
})
