import { type ErrorBody, type ErrorCode, errorStatus } from '#protocol'
import { check, type Shape, ShapeError } from '#protocol/shape'

/** A request that was understood and is not carried out; everything else that is thrown is a fault of the server. */
export class Refusal extends Error {
  constructor(
    readonly code: ErrorCode,
    message?: string,
    details: Omit<ErrorBody, 'code' | 'message'> = {},
    readonly status: number = errorStatus[code],
  ) {
    super(message ?? code)
    this.body = { code, ...(message && { message }), ...details }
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
export const forbidden = (message?: string) => new Refusal('forbidden', message)
export const invalid = (message: string) => new Refusal('invalid', message)

/** Something the person who starts the server can mend; only its sentence is shown. */
export class StartError extends Error {
  readonly expected = true
}
