/*
 * Starts the built server in one worker and a steadily asking visitor in another, then goes
 * through a table of heavy requests and turns the visitor's longest wait during each into a
 * figure. An entry first prepares accounts, scripts and bodies and returns the function that is
 * measured; waitDuring clears the visitor's record between the two. The address and the data
 * folder are module variables that measurePatience sets before an entry runs. The entries share
 * one server, so what they store piles up along the table. Two more waits, beside many readers and
 * many imports, are timed directly in this thread.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { request } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Worker } from 'node:worker_threads'
import { deflateSync } from 'node:zlib'
import { zipSync } from 'fflate'
import { newParagraph } from '#domain/document'
import { sampleScript } from '#domain/document/sample-script'
import { newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { defaultLayout, layoutText } from '#domain/reports/call-sheet'
import {
  type CreateScriptAnswer,
  type Draft,
  encode,
  type HistoryPart,
  type Invitation,
  sessionCookie,
  type Topic,
  transitType,
} from '#protocol'
import { classroomOf } from '#server/testing/classrooms'
import { TestClient } from '#server/testing/client'
import { confirmAddress } from '#server/testing/mail'
import { invite, unlock } from '#server/testing/people'
import { builtServer } from './built-server'
import type { Figure } from './figures'

// The worst that can be sent of each kind, while somebody else asks for something small again and again. The server and
// that visitor have threads of their own, so that nothing counts but what the server does.

const patience = 200

/**
 * Evaluated as CommonJS, hence require for the worker's own data and a dynamic import for the
 * server. The one message it posts is the address, sent once the server listens. Any message to it
 * ends the thread, since process.exit in a worker stops that worker and not the whole program.
 */
const serving = `
  const { parentPort, workerData } = require('node:worker_threads')
  import(workerData.file)
    .then(({ startServer }) => startServer({ dataFolder: workerData.dataFolder, signups: 1e6 }))
    .then(({ url }) => parentPort.postMessage(url))
  parentPort.on('message', () => process.exit())
`

/**
 * Asks for a small file, reads the answer to its end, rests for 5 ms and asks again. A question
 * from outside is answered with the longest wait since the last question, counting a visit that is
 * still under way: with 20 ms as the longest finished visit and one that began 150 ms ago, the
 * answer is 150. Between visits start is undefined, so the rest doesn't count as waiting.
 */
const visits = `
  const { parentPort, workerData: url } = require('node:worker_threads')
  let [longest, start] = [0, undefined]
  const wait = () => start === undefined ? 0 : performance.now() - start
  parentPort.on('message', (message) => {
    if (message === 'end') process.exit()
    parentPort.postMessage(Math.max(longest, wait()))
    longest = 0
    // Of a visit that goes on only the rest counts for what comes next.
    if (start !== undefined) start = performance.now()
  })
  const visit = async () => {
    start = performance.now()
    await (await fetch(url + '/client-config.edn')).text()
    longest = Math.max(longest, wait())
    start = undefined
    setTimeout(visit, 5)
  }
  visit()
`

/**
 * Takes one message. The server posts one by itself and the visitor one per question, so answers
 * can't be mixed up as long as each is awaited before the next question.
 */
const nextOf = (worker: Worker) => new Promise<unknown>((resolve) => worker.once('message', resolve))

/**
 * Both are empty while the table below is built. Its functions read them when they run, so nothing
 * may call signUp before measurePatience has set them.
 */
let url = ''
let dataFolder = ''

/**
 * The fresh id keeps addresses apart when entries use the same name or when one is prepared again
 * for another try.
 */
const signUp = (name: string) => new TestClient(url).signUp(`${name}-${newId()}@example.com`)
const file = (content: string | Buffer, name: string) =>
  new File([typeof content === 'string' ? content : new Uint8Array(content)], name)

/**
 * A new account with a new script and an open connection. What send gets goes out as one message.
 * Without a base it refers to the version the script was created with, so several such calls count
 * as written at the same time; whoever builds on an earlier message has to pass its newBaseId.
 */
async function writer() {
  const client = await signUp('writer')
  const { draftId, scriptId } = await client.newScript()
  const { document, versionId: baseId } = await client.query<Draft>('drafts', draftId)
  await client.connect()
  const topic: Topic = ['drafts', draftId]
  const send = (ops: ParagraphOp[], base = baseId) =>
    client.send('ops-message', { id: newId(), topic, baseId: base, ops: [ops] })
  return { client, scriptId, draftId, topic, baseId, first: document.order[0]!, send }
}

/** Somebody else with a share in the draft. */
async function sharing(owner: TestClient, { draftId }: { draftId: string }, role: 'author' | 'readonly') {
  // Those who send changes as this person call connect on the client themselves.
  const client = await signUp(role)
  await invite(owner, { draftId }, client, role)
  return client
}

/**
 * Calls make at once for each index. With an async function this starts everything together and
 * returns the promises, which is why callers wrap it in Promise.all.
 */
const many = <T>(count: number, make: (index: number) => T) => Array.from({ length: count }, (_, index) => make(index))

/**
 * An empty picture that is tiny as a file and huge once unpacked: with a side of 7,000, the rows
 * come to (7,000 * 4 + 1) * 7,000 = 196,007,000 bytes, all zero, which deflate shrinks to a small
 * fraction.
 */
function png(side: number): Buffer {
  const chunk = (type: string, data: Buffer) => {
    const length = Buffer.alloc(4)
    // The length covers the data alone, not the type or the four bytes behind it.
    length.writeUInt32BE(data.length)
    return Buffer.concat([length, Buffer.from(type), data, Buffer.alloc(4)])
  }
  const head = Buffer.alloc(13)
  head.writeUInt32BE(side, 0)
  head.writeUInt32BE(side, 4)
  // Eight bits for each channel and colour with alpha. That makes four bytes a pixel, and the
  // extra byte in each row below names the row's filter.
  head.set([8, 6], 8)
  const data = deflateSync(Buffer.alloc((side * 4 + 1) * side), { level: 1 })
  return Buffer.concat([Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'), chunk('IHDR', head), chunk('IDAT', data)])
}

/** One page with this content, packed. Readers find their way without a table of places. */
const pdf = (content: Buffer) =>
  Buffer.concat([
    Buffer.from(
      '%PDF-1.4\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj\n2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj\n' +
        '3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents 4 0 R>>endobj\n4 0 obj<</Filter/FlateDecode>>stream\n',
    ),
    deflateSync(content, { level: 1 }),
    Buffer.from('\nendstream endobj\ntrailer<</Root 1 0 R/Size 5>>\n%%EOF'),
  ])

/** Makes ready what isn't measured, and returns what is. */
type Prepare = () => Promise<() => Promise<unknown>>

/**
 * The first function of an entry runs anew for each try, so whatever the request uses up has to be
 * made inside it. The returned function resolves when the server has dealt with the request; where
 * a refusal is an acceptable answer, it is caught, because an error would end the whole
 * measurement.
 */
const worst: [what: string, prepare: Prepare][] = [
  [
    'a report of letters without end',
    async () => {
      // In the JSON form of transit, a list that begins with this mark is a map, so this is a
      // report with a single key and 250,000 letters as its value.
      const body = JSON.stringify(['^ ', 'message', 'a'.repeat(250_000)])
      // A refused request resolves here too, as fetch fails just when no answer comes.
      return () => fetch(`${url}/crash-reports`, { method: 'POST', headers: { 'content-type': transitType }, body })
    },
  ],
  [
    'a body of empty lists',
    async () => {
      const client = await signUp('lists')
      // The 1 at the end follows the last comma and keeps the JSON valid. The body has 15,000,003
      // characters and five million lists to build.
      const body = `[${'[],'.repeat(5_000_000)}1]`
      return () => client.fetch('/data', { method: 'POST', headers: { 'content-type': transitType }, body })
    },
  ],
  [
    'long messages and reports by a visitor',
    async () => {
      // Five visitors without an account, greeted and connected in advance, so that the measured
      // part holds their messages and not the handshakes.
      const windows = await Promise.all(
        many(5, async () => {
          const client = new TestClient(url)
          await client.greet()
          await client.connect()
          return client
        }),
      )
      const client = new TestClient(url)
      await client.greet()
      const report = { reason: 'reauth', state: many(140_000, (index) => ({ door: index, by: 1, on: 2 })) }
      const topic = many(140_000, (index) => `She waits at door ${index}, for ${'a long time. '.repeat(5)}`)
      return () =>
        Promise.all([
          client.post('/debug/state', { ...report, events: [] }).catch(() => 0),
          ...windows.map((window) => {
            // The answer isn't awaited, because the end of this step is that the connection
            // closes. The catch keeps a failed send from surfacing as an unhandled rejection.
            window.send('leave-topic', { topic: topic as never }).catch(() => 0)
            return window.closed()
          }),
        ])
    },
  ],
  [
    'uploads by a visitor',
    async () => {
      const client = new TestClient(url)
      await client.greet()
      // Fifty million zero bytes under the name of a picture, sent three times at once by somebody
      // who has no account, for a script id that was just made up.
      const picture = file(Buffer.alloc(50e6), 'a.png')
      const upload = () => client.request('upload-image', { scriptId: newId(), purpose: 'paragraph' }, picture)
      return () => Promise.all(many(3, () => upload().catch(() => 0)))
    },
  ],
  [
    'a huge picture, printed',
    async () => {
      const { client, scriptId, draftId, send, first } = await writer()
      // Made once, outside the clock, since packing it keeps this thread busy.
      const picture = file(png(7000), 'a.png')
      return async () => {
        const { imageKey, imageSize } = await client.request(
          'upload-image',
          { scriptId, purpose: 'paragraph' },
          picture,
        )
        // The key and the size come from the upload's answer, so the three steps can't change
        // places: upload, put the picture into the script, export. All three are measured.
        const image = newParagraph('image', { imageKey, imageSize: imageSize as [number, number] })
        await send([['insert-paragraphs-after', { after: first, paragraphs: [image] }]])
        const request = { exportKind: 'document', format: 'pdf', name: 'x', edition: 'velmorapro' }
        await client.post(`/drafts/${draftId}/export`, request)
      }
    },
  ],
  [
    'a text of blanks, and one of short lines',
    async () => {
      const client = await signUp('importer')
      // Sent together: 5,000 short lines, 80,000 blanks and 1,200,000 short lines, the last about
      // 4.8 million characters long. Each may be refused without ending the others.
      const files = [
        file('A.\n\n'.repeat(5000), 'c.txt'),
        file(' '.repeat(80_000), 'a.fountain'),
        file('A.\n\n'.repeat(1_200_000), 'b.txt'),
      ]
      const read = (text: File) => client.post('/import_scripts', { edition: 'velmorapro' }, text)
      return () => Promise.all(files.map((text) => read(text).catch(() => 0)))
    },
  ],
  [
    'a very long script, imported',
    async () => {
      const client = await signUp('novelist')
      // Joined beforehand. The request isn't caught, so this script has to be accepted or the
      // measurement fails.
      const text = file(many(12_000, (index) => `She waits at door ${index}.\n\n`).join(''), 'long.fountain')
      return () => client.post('/import_scripts', { edition: 'velmorapro' }, text)
    },
  ],
  [
    'a very long script, from its beginning to a file',
    async () => {
      const client = await signUp('author')
      await client.connect()
      // The paragraphs are made outside the clock; the document below is their order and the same
      // paragraphs by id, the shape in which a whole script is posted.
      const made = many(20_000, (index) => newParagraph('action', { content: { text: `She waits at door ${index}.` } }))
      const document = {
        order: made.map(({ id }) => id),
        paragraphs: Object.fromEntries(made.map((one) => [one.id, one])),
      }
      return async () => {
        const { scriptId, draftId } = await client.post<{ scriptId: string; draftId: string }>('/scripts', {
          edition: 'velmorapro',
          meta: {},
          document,
        })
        const { versionId: baseId } = await client.query<Draft>('drafts', draftId)
        const write: ParagraphOp = ['change-content', { id: made[0]!.id, textOps: [{ pos: 0, insert: 'x' }] }]
        const topic: Topic = ['drafts', draftId]
        // The second edit takes the id of the first as its base, so the two follow each other and
        // the draft has a state between them.
        const { newBaseId: changeId } = await client.send('apply-ops', { topic, baseId, ops: [write] })
        await client.send('apply-ops', { topic, baseId: changeId, ops: [write] })
        await client.request('save-snapshot', { draftId })
        // The first snapshot is of the draft as it stands, the second names the state after the
        // first of the two letters, so an older state has to be brought back.
        await client.request('save-snapshot', { draftId, changeId })
        await client.post('/scripts', { edition: 'velmorapro', scriptId })
        const request = { exportKind: 'document', format: 'text', name: 'x', edition: 'velmorapro' }
        await client.post(`/drafts/${draftId}/export`, request)
      }
    },
  ],
  [
    'a desk full of the largest templates',
    async () => {
      const client = await signUp('collector')
      const source = { script: many(5000, () => newParagraph('action', { content: { text: 'She waits at a door.' } })) }
      const make = () => client.request('create-template', { name: 'Doors', kind: 'notes', source })
      // Twenty are tried and refusals are ignored, so the desk ends up holding as many as the
      // server takes.
      await Promise.all(many(20, () => make().catch(() => 0)))
      return async () => {
        await client.query('desk')
        await client.query('templates')
      }
    },
  ],
  [
    'files that unpack to much more than they are',
    async () => {
      const client = await signUp('packer')
      // Small files with large contents: 50 million blanks in a PDF, 200 million zero bytes in a
      // Word document, and 700,000 empty paragraphs of 12 characters each in plain XML.
      const files = [
        file(pdf(Buffer.alloc(50e6, ' ')), 'a.pdf'),
        file(Buffer.from(zipSync({ 'word/document.xml': [new Uint8Array(200e6), { level: 1 }] })), 'b.docx'),
        file(`<FinalDraft><Content>${'<Paragraph/>'.repeat(700_000)}</Content></FinalDraft>`, 'c.fdx'),
      ]
      const read = (packed: File) => client.post('/import_scripts', { edition: 'velmorapro' }, packed)
      return async () => {
        const answers = await Promise.allSettled(files.map(read))
        // Here a refusal is the expected answer. If one of the three is accepted, the error ends
        // the whole measurement, because a short wait would then say nothing about refusing such
        // files.
        if (answers.some(({ status }) => status === 'fulfilled')) throw new Error('such a file was taken in')
      }
    },
  ],
  [
    'two long lists of changes on one version',
    async () => {
      const { first, send } = await writer()
      // Each insertion lands inside the text that the ones before it made, since the remainder is
      // at most index. With step 7, index 10 gives 70 % 11 = 4. Different steps scatter the two
      // lists differently.
      const letters = (step: number) =>
        many(
          2500,
          (index): ParagraphOp => [
            'change-content',
            { id: first, textOps: [{ pos: (index * step) % (index + 1), insert: 'x' }] },
          ],
        )
      const lists = [letters(7), letters(11)]
      // Both go out without a base, so they start from the same version and the server has to fit
      // the later one to the other's 2,500 changes.
      return () => Promise.all(lists.map((ops) => send(ops)))
    },
  ],
  [
    'a message full of paragraphs, as long as the page sends them',
    async () => {
      const { first, send } = await writer()
      const paragraphs = many(5000, () => newParagraph('action', { content: { text: 'She waits at the door.' } }))
      return () => send([['insert-paragraphs-after', { after: first, paragraphs }]])
    },
  ],
  [
    'a message full of changes',
    async () => {
      const { first, send } = await writer()
      // The same scattering as in the lists above, but 12,000 changes in a single message. No
      // position lies beyond what is already written, so none of them points outside the text.
      const ops = many(
        12_000,
        (index): ParagraphOp => [
          'change-content',
          { id: first, textOps: [{ pos: (index * 7) % (index + 1), insert: 'x' }] },
        ],
      )
      return () => send(ops)
    },
  ],
  [
    'as many fields, marks and scattered moves as a message can hold',
    async () => {
      const { first, send } = await writer()
      // These lines are put in before the clock starts; they are what the move below takes apart.
      const lines = many(4000, (index) => newParagraph('action', { content: { text: `Door ${index}.` } }))
      await send([['insert-paragraphs-after', { after: first, paragraphs: lines }]])
      const fields = Object.fromEntries(many(4900, (index) => [`x${index}`, index]))
      const textOps = many(2000, (index) => ({
        pos: (index * 7) % (index + 1),
        insert: 'x',
        attrs: index % 2 === 0 ? { b: true as const } : { i: true as const },
      }))
      // Every second line, so 2,000 of the 4,000 and no two of them neighbours. The move can't
      // treat them as one block.
      const ids = lines.flatMap(({ id }, index) => (index % 2 === 0 ? id : []))
      const messages: ParagraphOp[] = [
        ['set-fields', { id: first, old: {}, new: fields }],
        ...many(4, (): ParagraphOp => ['change-content', { id: first, textOps }]),
        ['change-content', { id: first, textOps: many(12_000, () => ({ pos: 0, insert: 'x' })) }],
        ['paragraphs/move', { ids, toAfter: first }],
      ]
      // Undefined for the first message, which therefore refers to the version before the lines
      // were inserted. Each later message builds on the result of the one before.
      let base: number | undefined
      return async () => {
        for (const op of messages) base = (await send([op], base)).newBaseId
      }
    },
  ],
  [
    'a message of hyphens',
    async () => {
      const { first, send } = await writer()
      return () => send([['change-content', { id: first, textOps: [{ pos: 0, insert: '-'.repeat(500_000) }] }]])
    },
  ],
  [
    'a template that begins a variable and never ends it',
    async () => {
      const client = await signUp('designer')
      const templateId = newId()
      // Two braces open a variable, 60,000 blanks follow and nothing closes it. Reading has to
      // find out that there is no end without searching the rest again from each blank.
      const script = [newParagraph('action', { content: { text: `{{${' '.repeat(60_000)}` } })]
      await client.request('create-template', { id: templateId, name: 'Gap', kind: 'notes', source: { script } })
      return () => client.post('/scripts', { edition: 'velmorapro', meta: {}, templateId })
    },
  ],
  [
    'a template that is nothing but variables, and a long word for them',
    async () => {
      const client = await signUp('designer')
      const templateId = newId()
      // Filled in completely, 150,000 variables of 200,000 letters each would make 30,000,000,000
      // letters. A refusal is therefore a fine answer, and what counts is how soon it comes.
      const script = [newParagraph('action', { content: { text: '{{a}}'.repeat(150_000) } })]
      await client.request('create-template', { id: templateId, name: 'Form', kind: 'notes', source: { script } })
      const asked = { edition: 'velmorapro', meta: {}, templateId, templateData: { a: 'x'.repeat(200_000) } }
      return () => client.post('/scripts', asked).catch(() => 0)
    },
  ],
  [
    'beats by thousands, given to twenty people',
    async () => {
      const { client, scriptId, first, send } = await writer()
      const people = await Promise.all(many(20, () => signUp('writer')))
      // One after another, and before the beats are written, so that the twenty belong to the
      // script when they are named as assignees.
      for (const person of people) await invite(client, { scriptId }, person, 'author')
      const beats = many(3000, (index) => newParagraph('outline/beat', { title: { text: `Beat ${index}` } }))
      const { newBaseId } = await send([['insert-paragraphs-after', { after: first, paragraphs: beats }]])
      const assignees = people.map(({ accountId }) => accountId)
      // 3,000 operations with 20 people each make 60,000 assignments in one message. The base is
      // the version in which the beats first exist.
      return () =>
        send(
          beats.map(({ id }): ParagraphOp => ['set-fields', { id, old: {}, new: { assignees } }]),
          newBaseId,
        )
    },
  ],
  [
    'marks all over a text as long as a message, again and again',
    async () => {
      const { first, send } = await writer()
      const text: ParagraphOp = ['change-content', { id: first, textOps: [{ pos: 0, insert: 'ab '.repeat(600_000) }] }]
      const { newBaseId } = await send([text])
      // The text has 1,800,000 characters. A mark begins below 1,000,000 and covers 500,000, so it
      // ends inside the text: index 200 begins at 1,583,800 % 1,000,000 = 583,800. The marks
      // overlap heavily and differ in value, so they can't be joined into one.
      const textOps = many(1900, (index) => ({
        pos: (index * 7919) % 1e6,
        retain: 5e5,
        attrs: { highlight: `${index}` },
      }))
      return () => send([['change-content', { id: first, textOps }]], newBaseId).catch(() => 0)
    },
  ],
  [
    'as many moves as a message can hold, each before a letter, in a very long script',
    async () => {
      const { first, send } = await writer()
      const lines = many(20_000, (index) => newParagraph('action', { content: { text: `Door ${index}.` } }))
      let base: number | undefined
      // Five messages of 4,000 lines, each based on the result of the one before. They go behind
      // the same paragraph, so later batches stand above earlier ones, which makes no difference
      // here.
      for (let from = 0; from < lines.length; from += 4000)
        base = (
          await send([['insert-paragraphs-after', { after: first, paragraphs: lines.slice(from, from + 4000) }]], base)
        ).newBaseId
      // The highest index gives 13,993, so the remainder doesn't wrap and 2,000 different lines
      // are moved, seven places apart. The letter behind each move keeps moves from standing side
      // by side in the list. Flattened, that is 4,000 operations.
      const ops = many(2000, (index): ParagraphOp[] => [
        ['paragraphs/move', { ids: [lines[(index * 7) % 20_000]!.id], toAfter: first }],
        ['change-content', { id: first, textOps: [{ pos: 0, insert: 'x' }] }],
      ])
      return () => send(ops.flat(), base)
    },
  ],
  [
    'notes that hold each other twice, and a copy without them',
    async () => {
      const { client, draftId, send } = await writer()
      const ids = many(31, () => newId())
      // 30 notes in a chain, each naming the next one twice; the last names an id without a note.
      // There are 2 to the power of 30, over a thousand million, ways from the first to the end,
      // so whatever walks them has to remember where it has been.
      const notes = ids.slice(0, -1).map((id, index) =>
        newParagraph('document/note', {
          withId: id,
          title: { text: 'Doors' },
          order: [ids[index + 1]!, ids[index + 1]!],
        }),
      )
      await send([['insert-paragraphs-after', { orderPath: ['document', 'notes'], paragraphs: notes }]])
      // The note left out is the first of the chain, and the others hang below it, so the copy has
      // to follow the whole chain to learn what goes with it.
      const scope = {
        ...{ scriptVisible: true, beatsVisible: true, shown: true, includedNotes: new Set<string>() },
        ...{ excludedNotes: new Set([ids[0]!]), removedParagraphs: new Set<string>() },
      }
      const everybody = { invitees: [], everyone: false, leaveMyselfOut: false }
      const look = { includeComments: false, markChanges: false, boardView: false }
      return () => client.request('create-branch-copy', { draftId, name: 'Copy', scope, ...everybody, ...look })
    },
  ],
  [
    'a long script taken out whole',
    async () => {
      const { first, send } = await writer()
      const paragraphs = many(8000, (index) => newParagraph('action', { content: { text: `Door ${index}.` } }))
      const halves = [paragraphs.slice(0, 4000), paragraphs.slice(4000)]
      let base: number | undefined
      // Put in with two messages and taken out with one. The removal uses the base of the last
      // insertion, the first version that holds all 8,000 paragraphs.
      for (const half of halves)
        base = (await send([['insert-paragraphs-after', { after: first, paragraphs: half }]], base)).newBaseId
      return () => send([['remove-paragraphs-after', { after: first, paragraphs }]], base)
    },
  ],
  [
    'thousands of lines taken out while others write in each of them',
    async () => {
      const { first, send } = await writer()
      const lines = many(1000, (index) => newParagraph('action', { content: { text: `Door ${index}.` } }))
      const { newBaseId } = await send([['insert-paragraphs-after', { after: first, paragraphs: lines }]])
      // Waits for the edits to be stored, so that the removal below meets them as changes that
      // were made in the meantime.
      await send(
        lines.map(({ id }): ParagraphOp => ['change-content', { id, textOps: [{ pos: 0, insert: 'Her ' }] }]),
        newBaseId,
      )
      // Based on the version before the edits, not on their result. To the server, removal and
      // edits happened side by side, and it has to reconcile them in each of the 1,000 lines.
      return () => send([['remove-paragraphs-after', { after: first, paragraphs: lines }]], newBaseId)
    },
  ],
  [
    'more ids and settings than anybody has',
    async () => {
      const { client, scriptId, first, send } = await writer()
      // Made up on the spot, so they belong to nothing that is stored. The same list serves three
      // of the requests below.
      const ids = many(200_000, () => newId())
      const changes = many(5000, (index): [string[], unknown] => [['settings', 'noteCategories', `x${index}`], {}])
      // Functions and not promises, so that nothing is sent before the clock runs. They are called
      // one after another, and a refusal of one doesn't keep the next from being sent.
      const asked = [
        () => client.request('mark-comments-read', { commentIds: ids }),
        () => client.request('update-document-status', { scriptId, assignedIds: ids }),
        () => client.request('update-script', { scriptId, changes }),
        () => send([['set-fields', { id: first, old: {}, new: { assignees: ids } }]]),
      ]
      return async () => {
        for (const ask of asked) await ask().catch(() => 0)
      }
    },
  ],
  [
    'a draft with thousands of comments, opened',
    async () => {
      const { client, topic, first } = await writer()
      const text = 'She looks at the mud. It has gulls on it, walking about like owners.'
      const info = { paragraphs: [{ id: first, content: { text } }] }
      const write = () =>
        client.send('create-draft-comment', { id: newId(), topic, content: { text }, visibility: 'public', info })
      // All 2,000 are sent without waiting for each other's answers. Just the reading afterwards
      // is measured.
      await Promise.all(many(2000, write))
      return () => client.query('draft-comments', topic)
    },
  ],
  [
    'a draft as full of long comments as it can be, opened three times',
    async () => {
      const { client, draftId, topic } = await writer()
      const people = await Promise.all(many(2, () => sharing(client, { draftId }, 'author')))
      // 23 characters repeated 20,000 times are 460,000 in each comment. Two people with 21
      // comments each bring that to over 19 million characters, which the three queries ask for at
      // the same time.
      const info = { paragraphs: [{ id: newId(), content: { text: 'She waits at the door. '.repeat(20_000) } }] }
      const content = { text: 'Why?' }
      for (const person of people)
        for (let said = 0; said < 21; said++)
          await person.request('create-draft-comment', { id: newId(), topic, content, visibility: 'public', info })
      return () => Promise.all(many(3, () => client.query('draft-comments', topic)))
    },
  ],
  [
    'a history of many long messages, read by a reader',
    async () => {
      const { client, draftId, first, send } = await writer()
      const reader = await sharing(client, { draftId }, 'readonly')
      const list = (): ParagraphOp[] =>
        many(5000, () => ['change-content', { id: first, textOps: [{ pos: 0, insert: 'x' }] }])
      let base: number | undefined
      // Twenty messages of 5,000 changes, each based on the one before: 100,000 changes in the
      // history that the snapshot below closes off.
      for (let message = 0; message < 20; message++) base = (await send(list(), base)).newBaseId
      const { snapshotId } = await client.request('save-snapshot', { draftId })
      return async () => {
        // Reads part by part. Each answer names where the next begins, and an answer without next
        // ends the loop.
        for (let from: number | undefined = 0; from !== undefined; )
          from = (await reader.request('load-edit-history', { snapshotId, draftId, from })).next
      }
    },
  ],
  [
    'a paragraph that two people changed 2,000 times',
    async () => {
      const { client, draftId, topic, baseId, first } = await writer()
      const other = await sharing(client, { draftId }, 'author')
      await other.connect()
      const ops: ParagraphOp[] = [['change-content', { id: first, textOps: [{ pos: 0, insert: 'x' }] }]]
      // The two take turns, the owner at even numbers, and each builds on the other's result. So
      // no change has to be fitted to another, and the history switches author at every step.
      for (let [done, base] = [0, baseId]; done < 2000; done++)
        base = (await (done % 2 === 0 ? client : other).send('apply-ops', { topic, baseId: base, ops })).newBaseId
      return async () => {
        const asked = { paragraphId: first, draftId }
        // Goes backwards through the history. The first query has no before, as spreading
        // undefined adds nothing; each later one continues from older, and 0 means that the
        // beginning is reached.
        for (let before: number | undefined; before !== 0; )
          before = (
            await client.query<HistoryPart<object>>('paragraph-history-query', { ...asked, ...(before && { before }) })
          ).older
      }
    },
  ],
  [
    'a status that changed 2,000 times',
    async () => {
      const { client, scriptId } = await writer()
      const change = (index: number) =>
        client.send('update-document-status', { scriptId, message: `Door ${index}`, assignedIds: [] })
      // Twenty rounds of a hundred, so that at most a hundred requests wait at the same time.
      // Adding done to the index gives each status a text of its own.
      for (let done = 0; done < 2000; done += 100) await Promise.all(many(100, (index) => change(done + index)))
      return () => client.query('status-history', scriptId)
    },
  ],
  [
    'a caret behind a whole script that somebody replaced',
    async () => {
      const { client, draftId, topic, baseId, first, send } = await writer()
      const other = await sharing(client, { draftId }, 'author')
      await other.connect()
      // Takes up the draft at its first version, so that this person is in it while the owner
      // replaces the lines.
      await other.send('resume-topic', { topic, baseId })
      const lines = (word: string) =>
        many(1000, () => newParagraph('action', { content: { text: `${word} waits at the door. `.repeat(5) } }))
      const [before, after] = [lines('She'), lines('He')]
      const { newBaseId } = await send([['insert-paragraphs-after', { after: first, paragraphs: before }]])
      await send(
        [
          ['remove-paragraphs-after', { after: first, paragraphs: before }],
          ['insert-paragraphs-after', { after: first, paragraphs: after }],
        ],
        newBaseId,
      )
      // The caret stands in one of the removed paragraphs and is sent with the version in which
      // that paragraph still existed. The server has to carry it across 1,000 removed and 1,000
      // new lines to find a place for it.
      const selection = { paragraphId: before[500]!.id, orderPath: ['document', 'order'], offset: 3, length: 0 }
      return () => other.send('selection-broadcast', { topic, baseId: newBaseId, selection: selection as never })
    },
  ],
  [
    'a desk of 1,500 scripts',
    async () => {
      const client = await signUp('house')
      // Ten at a time, 150 rounds. Every entry after this one also runs on a server that holds
      // these scripts.
      for (let done = 0; done < 1500; done += 10) await Promise.all(many(10, () => client.newScript()))
      return () => client.query('desk')
    },
  ],
  [
    'a project of 200 people, with what they said and were told',
    async () => {
      const { client, scriptId, draftId, topic, first } = await writer()
      const [projectId, folderId] = [newId(), newId()]
      await client.request('create-project', { id: projectId, name: 'Season', scriptId })
      await client.request('create-folder', { id: folderId, projectId, name: 'First' })
      const { queryResults = [] } = await client.request('send-invitations', { projectId, role: 'author', link: {} })
      // The answer carries results as pairs of a query and its value. The one whose query begins
      // with invitations holds the link, and its token is what all 200 people accept below.
      const [, invitation] = queryResults.find(([[branch]]) => branch === 'invitations')!
      const { token } = invitation as Invitation
      const people = await Promise.all(many(200, () => signUp('crew')))
      for (const person of people) await person.request('accept-invitation', { token })
      for (let done = 0; done < 300; done += 10)
        await Promise.all(many(10, () => client.post('/scripts', { edition: 'velmorapro', meta: {}, projectId })))
      const info = { paragraphs: [{ id: first, content: { text: 'She looks at the mud.' } }] }
      const say = (person: TestClient) => {
        const content = { text: 'Does she look up?' }
        return person.request('create-draft-comment', { id: newId(), topic, content, visibility: 'public', info })
      }
      // Three rounds through all 200 people make 600 comments, with the authors alternating
      // instead of each writing three in a row.
      for (let round = 0; round < 3; round++) for (const person of people) await say(person)
      for (const person of people) await person.connect()
      return async () => {
        await client.query('members', { projectId })
        await client.query('draft-comments', ['drafts', draftId])
        await client.query('notifications')
        await client.request('move-folder', { folderId })
        // Everybody has the project open, and hears of what becomes of it.
        await client.post('/scripts', { edition: 'velmorapro', meta: {}, projectId })
        await client.request('rename-project', { projectId, name: 'Season 2' })
        // Messages to the 200 open connections can go on after the request has been answered. The
        // three seconds keep the visitor's record running while they are sent.
        await new Promise((resolve) => setTimeout(resolve, 3000))
      }
    },
  ],
  [
    'a whole school, invited to one class',
    async () => {
      const client = await signUp('head')
      // This helper and the next are given the data folder as well, so it has to be the one the
      // server works on.
      await confirmAddress(client, dataFolder)
      const teamId = classroomOf(dataFolder, [client])
      const emails = many(5000, (index) => `pupil-${index}@example.org`)
      return () => client.request('add-members', { teamId, emails })
    },
  ],
  [
    'a long template for each of a class',
    async () => {
      const client = await signUp('teacher')
      const pupils = await Promise.all(many(100, () => signUp('pupil')))
      // Owner and pupils are passed together, with the teacher first, so the accounts have to
      // exist before the class is made.
      const teamId = classroomOf(dataFolder, [client, ...pupils])
      const templateId = newId()
      const source = { script: many(5000, () => newParagraph('action', { content: { text: 'She waits at a door.' } })) }
      await client.request('create-template', { id: templateId, name: 'Doors', kind: 'notes', source })
      return () => client.request('add-team-template', { teamId, templateId })
    },
  ],
  [
    'a copy with 2,000 changes, merged',
    async () => {
      const client = await signUp('merger')
      await client.connect()
      const document = sampleScript({ pages: 120, seed: 1 })
      const create = { edition: 'velmorapro', meta: {}, document }
      const { draftId } = await client.post<CreateScriptAnswer>('/scripts', create)
      const created = await client.request('create-branch-copy', {
        ...{ draftId, name: 'Copy', invitees: [], everyone: false, leaveMyselfOut: false, includeComments: false },
        ...{ markChanges: false, boardView: false },
      })
      // The draft and its copy as topics. The changes go to the copy alone, and the snapshots are
      // taken of both.
      const [topic, copy]: Topic[] = [
        ['drafts', draftId],
        ['drafts', created.draftId],
      ]
      const ops = document.order.slice(0, 2000).map((id): ParagraphOp => {
        return ['change-content', { id, textOps: [{ pos: 0, insert: 'New words. ' }] }]
      })
      const { versionId } = await client.query<Draft>('drafts', created.draftId)
      const { newBaseId: copyChangeId } = await client.send('apply-ops', { topic: copy!, ops, baseId: versionId })
      for (const each of [topic!, copy!]) await client.send('take-snapshot', { topic: each, requestId: newId() })
      const { versionId: mainChangeId } = await client.query<Draft>('drafts', draftId)
      const resolution = { conflict: 'keep', other: 'keep' } as const
      // Put together in advance, so that a single message is measured. It names the copy's state
      // after the 2,000 changes and the state of the draft, both of which have to be known by
      // then.
      const merge = { topic: topic!, mergeId: created.draftId, copyChangeId, mainChangeId, resolution, decisions: [] }
      return () => client.send('merge-apply', merge)
    },
  ],
  [
    'an account with twenty long scripts, deleted',
    async () => {
      const client = await signUp('leaver')
      await client.connect()
      const document = sampleScript({ pages: 120, seed: 1 })
      for (let script = 0; script < 20; script++) {
        const { draftId } = await client.post<CreateScriptAnswer>('/scripts', {
          edition: 'velmorapro',
          meta: {},
          document,
        })
        const { versionId } = await client.query<Draft>('drafts', draftId)
        const topic: Topic = ['drafts', draftId]
        const written = { text: 'She waits at the door. '.repeat(10_000) }
        // Ten edits for each script, each built on the one before and each adding a paragraph of
        // 230,000 characters. Over twenty scripts that is 46 million characters of history for the
        // deletion to deal with.
        for (let [edit, baseId] = [0, versionId]; edit < 10; edit++) {
          const paragraph = newParagraph('action', { content: written })
          const ops: ParagraphOp[] = [
            ['insert-paragraphs-after', { after: document.order[0]!, paragraphs: [paragraph] }],
          ]
          baseId = (await client.send('apply-ops', { topic, baseId, ops })).newBaseId
        }
      }
      await unlock(client)
      return () => client.request('delete-own-account', {})
    },
  ],
  [
    'a long script, recorded for ten seconds',
    async () => {
      const client = await signUp('listener')
      await client.connect()
      const document = sampleScript({ pages: 120, seed: 1 })
      const create = { edition: 'velmorapro', meta: {}, document }
      const { draftId } = await client.post<CreateScriptAnswer>('/scripts', create)
      const topic: Topic = ['drafts', draftId]
      return async () => {
        await client.send('read-through-request', {
          topic,
          provider: 'murf',
          pause: 250,
          paragraphIds: [...document.order],
        })
        // The work goes on after the request is answered, so the measurement stays open for ten
        // seconds. The message behind it ends the recording, which would otherwise run on into the
        // next entry.
        await new Promise((resolve) => setTimeout(resolve, 10_000))
        await client.send('stop-export', { draftId })
      }
    },
  ],
  [
    'a script of three thousand scenes, published',
    async () => {
      const client = await signUp('publisher')
      const scenes = many(3000, (index) => newParagraph('scene', { content: { text: `INT. ROOM ${index} - DAY` } }))
      // Order and paragraphs by id, built by hand from the 3,000 scenes. Project and snapshot
      // follow in the preparation, because publishing refers to the snapshot by its id.
      const document = {
        order: scenes.map(({ id }) => id),
        paragraphs: Object.fromEntries(scenes.map((one) => [one.id, one])),
      }
      const create = { edition: 'velmorapro', meta: {}, document }
      const { draftId, scriptId } = await client.post<CreateScriptAnswer>('/scripts', create)
      await client.request('create-project', { id: newId(), name: 'Rooms', scriptId })
      const { snapshotId } = await client.request('save-snapshot', { draftId })
      const when = { today: '2026-05-04', archivedSuffix: ' - old', description: '' }
      return () => client.request('publish-script-version', { draftId, snapshotId, ...when, board: { kind: 'update' } })
    },
  ],
  [
    'a schedule full of the largest call sheets, opened',
    async () => {
      const client = await signUp('designer')
      const { scriptId } = await client.newScript()
      // Going through text gives a separate copy, so the default layout that other code shares
      // stays as it is when the long note is added.
      const layout = JSON.parse(layoutText(defaultLayout))
      layout.ROOT.props = { custom: { note: 'x'.repeat(480_000) } }
      const template = { scriptId, title: 'Call sheet', layoutText: JSON.stringify(layout) }
      // Forty templates with a note of 480,000 characters each make over 19 million characters,
      // which the one query asks for.
      for (const templateId of many(40, () => newId()))
        await client.request('create-call-sheet-template', { ...template, templateId })
      return () => client.query('script-call-sheet-templates', scriptId)
    },
  ],
  [
    'two hundred windows in one draft',
    async () => {
      const { client, topic, baseId } = await writer()
      // Made in advance but not connected. Connecting is part of what is measured, and all 190
      // take up the draft from the same version at once.
      const windows = many(190, () => client.window())
      return () =>
        Promise.all(
          windows.map(async (window) => {
            await window.connect()
            await window.send('resume-topic', { topic, baseId })
          }),
        )
    },
  ],
  // Last: for five minutes nobody behind this address can give a password.
  [
    'a hundred wrong passwords',
    async () => {
      // Made-up addresses, as the accounts of this run have a name and an id in theirs. Every
      // attempt is expected to fail, hence the catch.
      const clients = many(100, () => new TestClient(url))
      return () => Promise.all(clients.map((client, index) => client.logIn(`${index}@example.com`, 'x').catch(() => 0)))
    },
  ],
]

/** Whoever writes a script out waits for no files that others bring, even where those keep the workers busy for minutes. */
async function waitBesideFiles(): Promise<number> {
  // The writer's script is new and short, so the time measured below is mostly spent waiting for a
  // turn and not on the export itself.
  const { client, draftId } = await writer()
  const text = file(many(180_000, (index) => `She waits at door ${index}.\n\n`).join(''), 'long.fountain')
  const people = await Promise.all(many(6, () => signUp('importer')))
  const bring = (person: TestClient) => person.post('/import_scripts', { edition: 'velmorapro' }, text).catch(() => 0)
  // Twelve imports at once and not awaited. They can still be running when this function returns;
  // bring catches their errors, also those that come when the server is ended.
  for (const person of people) for (const _file of [1, 2]) void bring(person)
  // Gives the imports time to arrive and occupy the workers, so that the export really comes after
  // them.
  await new Promise((resolve) => setTimeout(resolve, 2000))
  const request = { exportKind: 'document', format: 'text', name: 'x', edition: 'velmorapro' }
  const start = performance.now()
  await client.post(`/drafts/${draftId}/export`, request)
  return performance.now() - start
}

/** What is stored goes the same way to the disk as long answers go through when they are packed. */
async function waitBesideReaders(): Promise<number> {
  // The reader and the writer are different people with different scripts, so a wait can't come
  // from both working on the same draft.
  const [reader, { client, scriptId }] = [await signUp('reader'), await writer()]
  const document = sampleScript({ pages: 400, seed: 1 })
  const { draftId } = await reader.post<CreateScriptAnswer>('/scripts', { edition: 'velmorapro', meta: {}, document })
  // Built by hand from the signed-in client, because the requests go through Node's http module.
  // That leaves packed answers packed, while fetch would unpack 200 long ones in this thread and
  // lengthen the times measured here.
  const headers = {
    cookie: `${sessionCookie(url)}=${reader.sessionToken}`,
    'x-csrf-token': reader.csrfToken,
    'content-type': transitType,
    'accept-encoding': 'gzip',
  }
  const read = () =>
    new Promise((resolve, reject) => {
      const asked = request(`${url}/data`, { method: 'POST', headers }, (answer) => {
        // The body is thrown away, but it has to be drained: without resume the stream would stand
        // still and end would not come.
        if (answer.statusCode === 200) answer.resume().once('end', resolve)
        else reject(new Error(`refused with ${answer.statusCode}`))
      })
      asked.once('error', reject).end(encode({ query: ['drafts', draftId] }))
    })
  // Started and not awaited, so that the title changes below run beside the 200 reads.
  const reading = Promise.all(many(200, read))
  let longest = 0
  // Twenty changes one after another, and the slowest counts: nineteen of 30 ms and one of 400
  // give 400.
  for (let change = 0; change < 20; change++) {
    const start = performance.now()
    await client.request('update-script', { scriptId, changes: [[['title'], `Doors ${change}`]] })
    longest = Math.max(longest, performance.now() - start)
  }
  // A refused read makes the measurement fail here, since the times would then not have been taken
  // beside 200 readers. It also keeps leftover reads out of what is measured next.
  await reading
  return longest
}

/** By itself, between two events: Node breaks down when a thread is ended from outside while it reads a request. */
const end = (worker: Worker) =>
  new Promise((resolve) => {
    // Listening begins before the message goes out. The server stops at any message, the visitor
    // just at this word, so one function serves both.
    worker.once('exit', resolve)
    worker.postMessage('end')
  })

/** The longest that another visitor waits for anything, while each of these is sent. */
export async function measurePatience(): Promise<Figure[]> {
  dataFolder = mkdtempSync(join(tmpdir(), 'velmora-patience-'))
  const server = new Worker(serving, { eval: true, workerData: { file: builtServer, dataFolder } })
  // The server's first message is its address. The visitor needs it to start, so the two workers
  // can't be started together.
  url = (await nextOf(server)) as string
  const visitor = new Worker(visits, { eval: true, workerData: url })

  /** Since the last question. */
  const longestWait = () => {
    // The question also starts a new record in the visitor. The answer arrives in a later turn of
    // the event loop, so listening after posting misses nothing.
    visitor.postMessage('')
    return nextOf(visitor) as Promise<number>
  }

  /** Other programs of this machine can make a wait longer, never shorter: of a few tries the shortest counts. */
  async function waitDuring(prepare: Prepare, tries = 4): Promise<number> {
    const send = await prepare()
    // Its answer is dropped: this clears what the visitor waited while the accounts and bodies
    // were made.
    await longestWait()
    await send()
    const wait = await longestWait()
    // Tries again, preparation included, while the wait reaches the limit and tries are left.
    // Waits of 260, 230 and 190 end after the third and give 190; four above the limit give the
    // shortest of them.
    return wait < patience || tries === 1 ? wait : Math.min(wait, await waitDuring(prepare, tries - 1))
  }

  const figures: Figure[] = []
  try {
    // One entry at a time and in the order of the table, because an entry can change how the
    // server treats those behind it.
    for (const [what, prepare] of worst)
      figures.push({ what: `others wait for ${what}`, value: await waitDuring(prepare), limit: patience, unit: 'ms' })
    figures.push({
      what: 'a title changed while somebody reads a long script 200 times',
      value: await waitBesideReaders(),
      limit: 1000,
      unit: 'ms',
    })
    // Measured after everything else, since its imports may still keep the workers busy when it
    // returns.
    const value = await waitBesideFiles()
    figures.push({
      what: 'a script written out while six people bring two long files each',
      value,
      limit: 3000,
      unit: 'ms',
    })
  } finally {
    // The visitor goes first, so that it isn't left asking a server that is gone, and the folder
    // last, once nothing writes to it. This also happens when an entry throws.
    await end(visitor)
    await end(server)
    rmSync(dataFolder, { recursive: true })
  }
  return figures
}
