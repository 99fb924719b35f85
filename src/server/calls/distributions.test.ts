/*
 * Tests how a paper, such as a script or a call sheet, is prepared, sent by email and opened
 * through a link. They usually create a distribution, send it to recipients and then read the
 * mails from the server's data folder, where `papers` picks those with a distribution link. From
 * these they check who got which files, what a reader is told about changes and replaced papers,
 * and which sendings are refused. Two tests start a server with low limits and so pass its own
 * data folder to the helpers. The last one follows group changes through pushes.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { newId } from '#domain/ids'
import { readPdf } from '#print/testing/read-pdf'
import type { CreateScriptAnswer, Distribution, DistributionLink, Draft, Project } from '#protocol'
import { TestClient } from '../testing/client'
import { confirmAddress, mails } from '../testing/mail'
import { invite } from '../testing/people'
import { limitedServer, refusal, testServer } from '../testing/server'

const server = testServer()

/** By whom they are for: emails of the same moment lie in any order. */
const papers = (dataFolder = server.dataFolder) =>
  mails(dataFolder)
    .filter((mail) => mail.includes('/distro/'))
    .sort()

test('everybody gets one link to one file, and the sender sees who has opened it', async () => {
  const mara = await server.signUp('mara@example.com')
  const { scriptId, draftId } = await mara.newScript()
  const [projectId, groupId] = [newId(), newId()]
  await mara.request('create-project', { id: projectId, name: 'Estuary', scriptId })
  await mara.request('create-distribution-group', { id: groupId, projectId, name: 'Crew' })
  // Two spellings of one address in the group, and a third among the recipients below. Case
  // doesn't count, so two people get mail: Ines and Tomas.
  for (const email of ['ines@example.com', 'Ines@example.com', 'tomas@example.com'])
    await mara.request('add-group-member', { groupId, name: 'Crew', email })

  const { distributionId } = await mara.request('create-distribution', { draftId, kind: 'script', title: 'Blue' })
  // Both the message and the subject contain a foreign address. The mails have to keep the words
  // 'Please read.' and lose the address.
  const message = 'Please read.\nhttps://evil.example/prize'
  // Called three times: it is refused until Mara's address is confirmed, then it goes through,
  // then it is refused as a repetition. The first refusal must not count as a sending.
  const send = () =>
    mara.request('send-distribution', {
      distributionId,
      subject: 'See evil.example',
      message,
      recipients: [{ groupId }, { email: 'INES@example.com' }],
    })
  await expect(send()).rejects.toThrow('confirm your email')
  await confirmAddress(mara, server.dataFolder)
  await send()
  await expect(send()).rejects.toThrow('sent already')

  expect(papers()).toHaveLength(2)
  expect(papers()[0]).toContain('Please read.')
  expect(papers().join()).not.toMatch(/:\/\/evil|evil\.example/)
  // The `m` flag lets `^To:` match at the start of any line of the mail. The link is cut down to
  // its path, because it is fetched from the address of the running test server.
  const [link = ''] = /\/distro\/\w+/.exec(papers().find((mail) => /^To:.*ines@/im.test(mail))!) ?? []
  // Opening the file is what sets `downloadedAt`, so this has to come before the links are
  // queried.
  const file = await fetch(`${server.running.url}${link}`)
  expect(file.headers.get('content-type')).toBe('application/pdf')
  expect(new TextDecoder().decode((await file.arrayBuffer()).slice(0, 4))).toBe('%PDF')
  expect((await fetch(`${server.running.url}/distro/x' OR 1=1`)).status).toBe(404)

  const { links } = await mara.query<{ links: DistributionLink[] }>('distribution-links', distributionId)
  // The first link is a preview that belongs to none of the recipients. Ines's is marked as
  // opened, while Tomas's is not.
  expect(links.map(({ email, downloadedAt }) => [email.toLowerCase(), downloadedAt !== undefined])).toEqual([
    ['preview', false],
    ['ines@example.com', true],
    ['tomas@example.com', false],
  ])
  const again = (...emails: string[]) => mara.request('send-distribution-again', { distributionId, emails })
  const waiting = async () => {
    const answer = await mara.query<{ links: DistributionLink[] }>('distribution-links', distributionId)
    return answer.links.filter(({ mail }) => mail === 'waiting')
  }
  // Waits until no mail of the first sending is left in the queue before anything is sent again.
  await expect.poll(waiting, { timeout: 20_000 }).toEqual([])
  // The stranger was not among the recipients and gets nothing, so the count goes from 2 to 3, and
  // both of Tomas's mails are to him alone.
  await again('tomas@example.com', 'stranger@example.com')
  expect(papers()).toHaveLength(3)
  expect(papers().filter((mail) => /^To: tomas@/.test(mail))).toHaveLength(2)
  // Whoever deletes a script takes it back from everybody.
  await mara.request('delete-script', { scriptId })
  expect((await fetch(`${server.running.url}${link}`)).status).toBe(404)
})

test('whoever had an older version gets the changes, too, marked in a file of their own and told in words', async () => {
  const mara = await server.signUp('mara@example.com')
  await confirmAddress(mara, server.dataFolder)
  const lines = [
    ['scene', 'INT. TOLL HOUSE - DAY'],
    ['character', 'INES'],
    ['dialogue', 'Forty years.'],
  ] as const
  const document = newDocument(
    'velmorapro',
    lines.map(([kind, text]) => newParagraph(kind, { content: { text } })),
  )
  const { draftId } = await mara.post<CreateScriptAnswer>('/scripts', { edition: 'velmorapro', document })
  await mara.connect()
  // Saves a snapshot first, so that the paper shows the script as it is now and later edits don't
  // reach it. The distribution is then read back for its `changelog`, which the create call isn't
  // asked for here.
  const prepare = async (title: string) => {
    const { snapshotId } = await mara.request('save-snapshot', { draftId })
    const params = { draftId, snapshotId, kind: 'script', title, style: { titlePage: false } } as const
    const { distributionId } = await mara.request('create-distribution', params)
    const { distributions } = await mara.query<{ distributions: Distribution[] }>('draft-distributions', draftId)
    return distributions.find(({ id }) => id === distributionId)!
  }
  // The changelog is passed on only if there is one; spreading `undefined` adds no property.
  const send = ({ id: distributionId, changelog }: Distribution) =>
    mara.request('send-distribution', {
      distributionId,
      subject: '',
      message: '',
      ...(changelog && { changelog }),
      recipients: [{ email: 'ines@example.com' }],
    })
  const white = await prepare('White')
  // Nobody has an older version yet, so there is nothing to compare with.
  expect(white).not.toHaveProperty('changesId')
  await send(white)

  // `baseId` names the version that the operations build on, so it is read right before them.
  const { versionId: baseId } = await mara.query<Draft>('drafts', draftId)
  // Inserted at the start of the third paragraph, this turns 'Forty years.' into 'Nearly. Forty
  // years.'
  const textOps = [{ pos: 0, insert: 'Nearly. ' }]
  const ops = [['change-content', { id: document.order[2]!, field: 'content', textOps }]] as const
  await mara.send('apply-ops', { topic: ['drafts', draftId], baseId, ops })
  const blue = await prepare('Blue')
  expect(blue.changelog).toContain('- INES')
  await send(blue)
  const mail = papers().find((each) => each.includes('"Blue"'))!
  expect(mail).toContain('- INES')
  // The mail holds two links, first the script and then the file with the changes. Without a title
  // page, the first page of each already shows the text.
  const files = [...mail.matchAll(/\/distro\/\w+/g)].map(async ([link]) => {
    const file = await fetch(`${server.running.url}${link}`)
    const [page] = await readPdf(new Uint8Array(await file.arrayBuffer()))
    return page!.text
  })
  const [script, changes] = await Promise.all(files)
  // Both files have the new words, but only the one with the changes marks them with an asterisk.
  expect([script, changes].map((text) => [text!.includes('Nearly. Forty'), text!.includes('*')])).toEqual([
    [true, false],
    [true, true],
  ])
  const { links } = await mara.query<{ links: DistributionLink[] }>('distribution-links', blue.id)
  // The preview and Ines have two links each, one to the script and one to the changes.
  expect(links.map(({ email, withChanges }) => [email, withChanges === true])).toEqual([
    ['Preview', false],
    ['Preview', true],
    ['ines@example.com', false],
    ['ines@example.com', true],
  ])
})

test('each reader sees what is new since what they got', async () => {
  const mara = await server.signUp('mara@example.com')
  await confirmAddress(mara, server.dataFolder)
  const lines = ['INT. TOLL HOUSE - DAY', 'Ines waits.', 'INT. TOLL HOUSE - DAY', 'The tide comes.']
  const document = newDocument(
    'velmorapro',
    lines.map((text, index) => newParagraph(index % 2 ? 'action' : 'scene', { content: { text } })),
  )
  const { draftId } = await mara.post<CreateScriptAnswer>('/scripts', { edition: 'velmorapro', document })
  await mara.connect()
  const write = async (line: number) => {
    const { versionId: baseId } = await mara.query<Draft>('drafts', draftId)
    const textOps = [{ pos: 0, insert: 'Now: ' }]
    const ops = [['change-content', { id: document.order[line]!, field: 'content', textOps }]] as const
    await mara.send('apply-ops', { topic: ['drafts', draftId], baseId, ops })
  }
  // Gives a triple for each name: the number of links in the mail, the scenes listed as changed,
  // and whether the mail says that it replaces an earlier one.
  const send = async (title: string, ...names: string[]) => {
    const { snapshotId } = await mara.request('save-snapshot', { draftId })
    const { distributionId } = await mara.request('create-distribution', { draftId, snapshotId, kind: 'script', title })
    const { distributions } = await mara.query<{ distributions: Distribution[] }>('draft-distributions', draftId)
    const { changelog = '' } = distributions.find(({ id }) => id === distributionId)!
    const recipients = names.map((name) => ({ email: `${name}@example.com` }))
    await mara.request('send-distribution', { distributionId, subject: title, message: '', changelog, recipients })
    const mailTo = (name: string) =>
      papers().find((mail) => mail.startsWith(`To: ${name}@`) && mail.includes(`"${title}"`))!
    return names.map((name) => {
      const mail = mailTo(name)
      // Collects the scene numbers from lines such as '- 2', so changes in both scenes give '1,2'.
      const scenes = [...mail.matchAll(/^- (\d)/gm)].map(([, number]) => number).join()
      return [mail.match(/\/distro\//g)!.length, scenes, mail.includes('It replaces the one')]
    })
  }
  await send('White', 'ines', 'tomas', 'jon')
  await write(3)
  expect(await send('Blue', 'ines')).toEqual([[2, '2', true]])
  await write(1)
  // Ines has had Blue, so only scene 1 is new to her. Tomas and Jon last got White and have missed
  // both changes; 'Jon' is the same reader as 'jon'. Noor has had nothing and gets one link
  // without a list.
  expect(await send('Pink', 'ines', 'tomas', 'Jon', 'noor')).toEqual([
    [2, '1', true],
    [2, '1,2', true],
    [2, '1,2', true],
    [1, '', false],
  ])
})

test('a call sheet names all that it replaces, and nothing that another one has replaced', async () => {
  const mara = await server.signUp('mara@example.com')
  await confirmAddress(mara, server.dataFolder)
  const { draftId } = await mara.newScript()
  const [two, three] = [newId(), newId()]
  const send = async (title: string, date: string, dayIds: string[]) => {
    const paper = { draftId, kind: 'call-sheet', title, date, dayIds } as const
    const { distributionId } = await mara.request('create-distribution', paper)
    const recipients = [{ email: 'ines@example.com' }]
    await mara.request('send-distribution', { distributionId, subject: title, message: '', recipients })
    return papers().find((mail) => mail.includes(`"${title}"`))
  }
  await send('Day 2', '2027-01-04', [two])
  expect(await send('Day 3', '2027-01-08', [three])).not.toContain('It replaces')
  // Replaces two papers at once: the first because it shares the day `two`, though that was for
  // January 4, and 'Day 3' because it is for the same date, January 8.
  const moved = await send('Day 2 again', '2027-01-08', [newId(), two])
  expect(moved).toContain('It replaces the one for Monday, January 4, 2027 that you were sent on')
  expect(moved).toContain('It replaces the one that you were sent on')
  // Shares its day with 'Day 3' and its date with 'Day 2', but both have already been replaced by
  // 'Day 2 again', so it names neither.
  expect(await send('Day 3 again', '2027-01-04', [three])).not.toContain('It replaces')
})

test('whoever has a paper of a day that is gone learns it with the next one, once', async () => {
  const mara = await server.signUp('mara@example.com')
  await confirmAddress(mara, server.dataFolder)
  const { draftId } = await mara.newScript()
  // One day is 86,400,000 milliseconds, and the first ten characters of the ISO form are the date,
  // in UTC.
  const tomorrow = new Date(Date.now() + 86_400_000).toISOString().slice(0, 10)
  // Without `endedIds` it sends a call sheet; with them it sends a paper of another kind, which
  // names the papers that are no longer in force.
  const send = async (title: string, names: string[], endedIds?: string[]) => {
    const paper = { draftId, kind: 'call-sheet', title, date: tomorrow, dayIds: [newId()], boardId: newId() } as const
    const other = { ...paper, kind: 'oneliner' } as const
    const { distributionId } = await mara.request('create-distribution', endedIds ? other : paper)
    const recipients = names.map((name) => ({ email: `${name}@example.com` }))
    const words = { subject: title, message: '' }
    await mara.request('send-distribution', { distributionId, ...words, recipients, ...(endedIds && { endedIds }) })
    // Looks for the mail by its reader and title together, since one reader gets several papers in
    // this test.
    const isTold = (name: string) =>
      papers().some(
        (mail) =>
          mail.startsWith(`To: ${name}@`) && mail.includes(`"${title}" with`) && /in force: "Gone" for/.test(mail),
      )
    return { distributionId, told: names.filter(isTold) }
  }
  const { distributionId: gone } = await send('Gone', ['ines', 'tomas'])
  const holders = async () => {
    const { distributions } = await mara.query<{ distributions: Distribution[] }>('draft-distributions', draftId)
    return distributions.find(({ id }) => id === gone)?.heldBy
  }
  expect(await holders()).toEqual(['ines@example.com', 'tomas@example.com'])
  // Jon gets this paper too but never had 'Gone', so he isn't told. Ines is, and no longer counts
  // as a holder.
  expect((await send('First', ['ines', 'jon'], [gone])).told).toEqual(['ines'])
  expect(await holders()).toEqual(['tomas@example.com'])
  // Ines has already been told, so now only Tomas is. With no holder left, `heldBy` is missing
  // altogether and not an empty list.
  expect((await send('Second', ['ines', 'tomas', 'jon'], [gone])).told).toEqual(['tomas'])
  expect(await holders()).toBeUndefined()
})

test('only who writes in a project sends in its name, and not without end', async () => {
  const { client: mara, dataFolder, url } = await limitedServer({ strangersPerDay: 3 })
  const guest = await new TestClient(url).signUp('guest@example.com')
  const { scriptId, draftId } = await mara.newScript()
  await mara.request('create-project', { id: newId(), name: 'Estuary', scriptId })
  // The guest becomes an author of the script but not of the project around it, and that isn't
  // enough to create or send a paper.
  await invite(mara, { scriptId }, guest, 'author')
  for (const each of [mara, guest]) await confirmAddress(each, dataFolder)
  const paper = { draftId, kind: 'script', title: 'Blue' } as const
  await expect(guest.request('create-distribution', paper)).rejects.toMatchObject(refusal('not-found'))
  const { distributionId } = await mara.request('create-distribution', paper)
  const everybody = { distributionId, subject: '', message: '' }
  await expect(
    guest.request('send-distribution', { ...everybody, recipients: [{ email: 'ines@example.com' }] }),
  ).rejects.toMatchObject(refusal('not-found'))
  const recipients = ['gaffer', 'grip', 'driver'].map((name) => ({ email: `${name}@example.com` }))
  // The spread answer of `create-distribution` comes later and overrides the `distributionId` in
  // `everybody`, so each round sends a new paper and isn't refused as a repetition.
  const send = async () =>
    mara.request('send-distribution', {
      ...everybody,
      ...(await mara.request('create-distribution', paper)),
      recipients,
    })
  // The same three strangers each time stay within the limit of three a day, so what stops the
  // eleventh sending is the number of sendings. Ten rounds of three make the 30 mails awaited
  // below.
  for (let count = 0; count < 10; count++) await send()
  await expect(send()).rejects.toMatchObject(refusal('too-many-tries'))
  await expect.poll(() => papers(dataFolder), { timeout: 20_000 }).toHaveLength(30)
})

test('a paper goes to a crew and to all who work on the script, but not to any number of strangers', async () => {
  const { client: ida, dataFolder, url } = await limitedServer({ strangersPerDay: 2 })
  await confirmAddress(ida, dataFolder)
  const { scriptId, draftId } = await ida.newScript()
  const jonas = await new TestClient(url).signUp('jonas@example.com')
  await confirmAddress(jonas, dataFolder)
  await invite(ida, { scriptId }, jonas, 'author')
  const send = async (...names: string[]) => {
    const { distributionId } = await ida.request('create-distribution', { draftId, kind: 'script', title: 'Blue' })
    const recipients = names.map((name) => ({ email: `${name}@example.com` }))
    return ida.request('send-distribution', { distributionId, subject: '', message: '', recipients })
  }
  // Gaffer and grip use up the two strangers of the day; Jonas works on the script and doesn't
  // count. The next sending passes because gaffer has been counted already, and the one after it
  // fails on a third stranger.
  await send('gaffer', 'grip', 'jonas')
  await send('gaffer', 'jonas')
  await expect(send('victim')).rejects.toMatchObject(refusal('too-many-tries'))
  const recipients = [{ email: 'driver@example.com' }]
  // Being invited to the script is enough to stop being a stranger: the driver hasn't accepted,
  // and still the paper goes out.
  await ida.request('send-invitations', { scriptId, role: 'readonly', recipients })
  await send('driver')
})

test('authors of a project hear of each change of a group, and readers of none', async () => {
  const [mara, ada, sam] = await Promise.all(
    ['mara', 'ada', 'sam'].map((name) => server.signUp(`${name}.${newId()}@example.com`)),
  )
  const [projectId, groupId] = [newId(), newId()]
  await mara!.request('create-project', { id: projectId, name: 'Estuary' })
  await invite(mara!, { projectId }, ada!, 'author')
  await invite(mara!, { projectId }, sam!, 'readonly')
  // Connects them after the invitations, so that the first push each one reads is about the group.
  for (const colleague of [ada!, sam!]) await colleague.connect()
  // Reads one push and gives the project's group ids together with the group itself, which is
  // undefined if the push has none. Paths are joined into strings because a `Map` would compare
  // arrays by identity.
  const heard = async (colleague: TestClient) => {
    const { queryResults } = await colleague.nextPush('records-changed')
    const told = new Map(queryResults.map(([path, value]) => [path.join(), value]))
    return [(told.get(`projects,${projectId}`) as Project).groupIds, told.get(`distributionGroups,${groupId}`)]
  }
  const crew = { id: groupId, project: projectId, name: 'Crew' }

  await mara!.request('create-distribution-group', { id: groupId, projectId, name: 'Crew' })
  expect(await heard(ada!)).toEqual([[groupId], { ...crew, members: [] }])
  // Sam gets a push as well, since the project has changed, but it shows no group id and no group.
  expect(await heard(sam!)).toEqual([[], undefined])
  await mara!.request('add-group-member', { groupId, name: 'Ines', email: 'ines@example.com' })
  const ines = { id: expect.any(String), name: 'Ines', email: 'ines@example.com' }
  expect(await heard(ada!)).toEqual([[groupId], { ...crew, members: [ines] }])
  await mara!.request('delete-distribution-group', { projectId, groupId })
  expect(await heard(ada!)).toEqual([[], undefined])
})
