import { type ErrorBody, type ErrorCode, errorStatus } from '#protocol'
import { check, type Shape, ShapeError } from '#protocol/shape'

/** A sentence, or one with places for what differs each time: ['You can invite %1 people a day.', '50']. */
export type Sentence = string | NonNullable<ErrorBody['phrase']>

const written = (sentence: Sentence): Pick<ErrorBody, 'message' | 'phrase'> => {
  if (typeof sentence === 'string') return { message: sentence }
  const [text, ...values] = sentence
  return { message: text.replace(/%(\d)/g, (_place, number) => values[Number(number) - 1] ?? ''), phrase: sentence }
}

/** A request that was understood and is not carried out; everything else that is thrown is a fault of the server. */
export class Refusal extends Error {
  constructor(
    readonly code: ErrorCode,
    sentence?: Sentence,
    details: Omit<ErrorBody, 'code' | 'message' | 'phrase'> = {},
    readonly status: number = errorStatus[code],
  ) {
    const said = sentence ? written(sentence) : undefined
    super(said?.message ?? code)
    this.body = { code, ...said, ...details }
  }
  readonly body: ErrorBody
}

/** The value, when it has the shape. */
export function checked<T>(shape: Shape<T>, value: unknown): T {
  try {
    return check(shape, value)
  } catch (error) {
    throw error instanceof ShapeError ? new Refusal('bad-request', error.message) : error
  }
}

export const outdated = () => new Refusal('outdated', 'This version of the draft is not known any more.')
export const notFound = () => new Refusal('not-found')
export const forbidden = (sentence?: Sentence) => new Refusal('forbidden', sentence)
export const invalid = (sentence: Sentence) => new Refusal('invalid', sentence)

/** Something the person who starts the server can mend; only its sentence is shown. */
export class StartError extends Error {
  readonly expected = true
}
