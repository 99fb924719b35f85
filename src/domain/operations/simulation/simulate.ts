import { type Choose, pick, seededChoices } from '#domain/choices'
import type { Document, DocumentState } from '#domain/document/types'
import { applyOps } from '../compile'
import type { Batches, ParagraphOp } from '../types'
import { Client } from './client'
import { lettersIn, shownTexts, takenAway, textsOf } from './private-letters'
import { freshNames, type Hand, randomDocument, randomEdit } from './random-edits'
import { type Line, Server } from './server'
import { damages, sameDocument } from './sound'

export interface Case {
  seed: number
  clients?: number
  steps?: number
}

interface Writer {
  client: Client
  hand: Hand
}

/** Letters that were in one page alone when it was killed may be lost, and those that somebody who saw them took away. */
class Letters {
  readonly typed = new Set<string>()
  readonly mayBeLost = new Set<string>()

  type(value: unknown): void {
    for (const letter of lettersIn(value)) this.typed.add(letter)
  }

  takeAway(state: DocumentState, ops: readonly ParagraphOp[]): void {
    let now = state
    for (const op of ops) {
      for (const letter of lettersIn(takenAway(now, op) ?? '')) this.mayBeLost.add(letter)
      now = applyOps(now, [op])
    }
  }

  killed(known: Batches): void {
    for (const letter of lettersIn(known)) this.mayBeLost.add(letter)
  }

  problem(document: Document): string | undefined {
    const found = lettersIn(textsOf(document))
    if (new Set(found).size < found.length) return 'a letter is there twice'
    const present = new Set(lettersIn(shownTexts(document)))
    const lost = [...this.typed].find((letter) => !present.has(letter) && !this.mayBeLost.has(letter))
    return lost ? `${lost} is lost` : undefined
  }
}

function deliver(server: Server, line: Line, client: Client, choose: Choose): void {
  if (choose(2) === 0) {
    const request = line.up.shift()
    if (request) server.handle(line, request)
  } else {
    const answer = line.down.shift()
    if (answer) client.hear(answer)
  }
}

/** Something happens to one writer: mostly typing and messages, now and then a broken line or a killed page. */
function step(server: Server, { client, hand }: Writer, letters: Letters, undoes: boolean): void {
  const { choose } = hand
  const chance = choose(100)
  if (chance < 35) {
    if (!client.state) return
    const ops = randomEdit(client.state, hand)
    letters.type(ops)
    letters.takeAway(client.state, ops)
    client.edit(ops)
  } else if (chance < 42) {
    if (undoes) client.takeBack(pick(choose, ['undo', 'undo', 'redo']))
  } else if (chance < 88) {
    if (client.line) deliver(server, client.line, client, choose)
  } else if (chance < 92) client.finishWrite()
  else if (chance < 95) client.disconnect()
  else if (chance < 99) {
    if (!client.line) client.connect()
  } else letters.killed(client.kill())
}

const isEmpty = (document: Document | undefined) => document?.order.length === 0

/** Everybody gets a line and all messages arrive. Returns whether it comes to an end. */
function settle(server: Server, writers: readonly Writer[]): boolean {
  for (let round = 0; round < 1000; round++) {
    let moved = false
    for (const { client } of writers) {
      if (!client.line) client.connect()
      client.finishWrite()
      const { up, down } = client.line!
      moved ||= up.length + down.length > 0
      for (const request of up.splice(0)) server.handle(client.line!, request)
      for (const answer of down.splice(0)) client.hear(answer)
    }
    if (!moved && writers.every(({ client }) => client.isQuiet)) return true
  }
  return false
}

/**
 * What writers do decides what can be said of their letters in the end. Where two delete a text and both take that back,
 * a letter may return with more than one paragraph.
 */
const manners = {
  typing: { keepsText: true },
  deleting: {},
  anything: { setsTexts: true },
} as const

/** Several people in one script on bad lines. Returns what went wrong, if anything did. */
export function simulate({ seed, clients = 3, steps = 60 }: Case): string | undefined {
  const choose = seededChoices(seed)
  const kind = pick(choose, ['typing', 'deleting', 'anything'] as const)
  const letters = new Letters()
  const server = new Server(randomDocument({ choose, names: freshNames('A') }))
  letters.type(textsOf(server.document))
  const writers = Array.from({ length: clients }, (_, index): Writer => {
    const name = String.fromCodePoint('B'.codePointAt(0)! + index)
    return { client: new Client(name, server), hand: { choose, names: freshNames(name), ...manners[kind] } }
  })
  for (const { client } of writers) client.connect()
  try {
    for (let count = 0; count < steps; count++) {
      const writer = pick(choose, writers)
      step(server, writer, letters, kind === 'anything')
      if (isEmpty(writer.client.state?.document)) return `${writer.client.name} has no line to write in`
    }
    if (!settle(server, writers)) return 'somebody is left behind'
  } catch (error) {
    return error instanceof Error ? error.stack : String(error)
  }
  const odd = writers.find(({ client }) => !sameDocument(client.state?.document, server.document))
  if (odd) return `${odd.client.name} has another document than the server`
  const wrongLetter = kind === 'anything' ? undefined : letters.problem(server.document)
  if (isEmpty(server.document)) return 'the script has no line to write in'
  return damages(server.document)[0] ?? wrongLetter
}
