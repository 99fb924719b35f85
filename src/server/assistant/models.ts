import type { Id, Queries } from '#protocol'
import { Tries } from '../accounts/tries'
import { complete, isOnThisMachine, type ModelRequest, type ModelService } from '../adapters/models'
import { Refusal } from '../refusal'
import { Turns } from '../turns'

/** What one account may ask in an hour, and how many answers are written for it at once. */
const questionsPerHour = 200
const atOnce = 2

export type Ask = (request: Omit<ModelRequest, 'signal'>) => Promise<string>

/** What there are models for: words, pictures, and pictures that move. */
type ModelKind = 'model' | 'pictures' | 'videos'
type Take = <T>(ask: (service: ModelService, signal: AbortSignal) => Promise<T>) => Promise<T>

const missing: Readonly<Record<ModelKind, string>> = {
  model: 'No AI model is set up on this server.',
  pictures: 'No AI model for pictures is set up on this server.',
  videos: 'No AI model for videos is set up on this server.',
}

/** The key of what goes on in a document, where its ids stand: people could write the same ids into a document of theirs. */
export const keyIn = (draftId: Id, id: Id): string => `${draftId}/${id}`

/** The model said something, but not what it was asked for. */
export class OtherAnswer extends Refusal {
  constructor(sentence: string) {
    super('not-available', sentence)
  }
}

const stopped = () => new Refusal('not-available', 'This was stopped.')

/** The AI model of this server, shared fairly, and what it is doing for whom. */
export class Models {
  private readonly questions = new Tries(
    questionsPerHour,
    3_600_000,
    'You have asked the AI model very often. Please wait a while.',
  )
  private readonly turns = new Map<string, Turns>()
  private readonly underWay = new Map<string, AbortController>()

  /** `isWanted`: whether an account has the assistant switched on. */
  constructor(
    private readonly services: Readonly<Record<ModelKind, ModelService | undefined>>,
    private readonly isWanted: (accountId: Id) => boolean,
  ) {}

  /** What people may know of them. */
  get about(): Queries['ai-model']['value'] {
    const { model, pictures, videos } = this.services
    return {
      ...(model && { model: model.model, ...(!isOnThisMachine(model) && { host: new URL(model.url).host }) }),
      ...(pictures && { pictures: true }),
      ...(videos && { videos: true }),
    }
  }

  /** Off is off, whatever is under way or comes from a page that doesn't know yet. */
  private mustBeWanted(accountId: Id): void {
    if (!this.isWanted(accountId))
      throw new Refusal('not-available', 'The AI assistant is switched off in your settings.')
  }

  /** Refuses who can't ask now. */
  demand(accountId: Id, kind: ModelKind = 'model'): ModelService {
    this.mustBeWanted(accountId)
    const service = this.services[kind]
    if (!service) throw new Refusal('not-available', missing[kind])
    this.questions.ask(accountId)
    return service
  }

  /** One wish of an account, for which `work` asks as often as it has to. By its key it can be stopped. */
  carryOut<T>(accountId: Id, key: string, work: (ask: Ask) => Promise<T>): Promise<T> {
    return this.make(accountId, 'model', key, (take) =>
      work((request) => take((service, signal) => complete(service, { ...request, signal }))),
    )
  }

  /** The same for any of the models. `take` waits for a turn of the account. */
  async make<T>(accountId: Id, kind: ModelKind, key: string, work: (take: Take) => Promise<T>): Promise<T> {
    const service = this.demand(accountId, kind)
    const name = `${accountId} ${key}`
    if (this.underWay.has(name)) throw new Refusal('invalid', 'The assistant is still busy with this.')
    this.questions.count(accountId)
    const stopping = new AbortController()
    const { signal } = stopping
    // A film takes minutes, in which its writer may have a question.
    const row = `${accountId} ${kind}`
    const turns = this.turns.get(row) ?? new Turns(atOnce)
    this.turns.set(row, turns)
    this.underWay.set(name, stopping)
    try {
      return await work(async (ask) => {
        try {
          return await turns.take(() => {
            signal.throwIfAborted()
            this.mustBeWanted(accountId)
            return ask(service, signal)
          })
        } catch (error) {
          throw signal.aborted ? stopped() : error
        }
      })
    } finally {
      // What was asked beside the rest is of no use any more.
      stopping.abort()
      this.underWay.delete(name)
    }
  }

  isAt(accountId: Id, key: string): boolean {
    return this.underWay.has(`${accountId} ${key}`)
  }

  /** Whether there was anything to stop. */
  stop(accountId: Id, key: string): boolean {
    const stopping = this.underWay.get(`${accountId} ${key}`)
    stopping?.abort()
    return stopping !== undefined
  }

  /** The same for what only one of all accounts can have under its key. */
  stopAnybodys(key: string): boolean {
    const found = [...this.underWay].filter(([name]) => name.endsWith(` ${key}`))
    for (const [, stopping] of found) stopping.abort()
    return found.length > 0
  }

  stopAll(): void {
    for (const stopping of this.underWay.values()) stopping.abort()
  }
}
