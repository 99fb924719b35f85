import { isUuid } from '#domain/ids'
import { keyList } from '#domain/paths'

/**
 * What a value from outside must look like before anything is done with it. A shape says what is wrong with a value,
 * or nothing; the places on the way to the fault stand in front: ".changes.0: a list expected".
 */
export interface Shape<out T> {
  fault(value: unknown): string | undefined
  /** A sound value without the fields that nobody asked for; a shape that doesn't say so takes all of it. */
  known?(value: unknown): unknown
  /** Never there; carries the type. */
  readonly accepts?: T
}

export class ShapeError extends Error {}

export function check<T>(shape: Shape<T>, value: unknown): T {
  const fault = shape.fault(value)
  if (fault) throw new ShapeError(fault.replace(/^[.:]\s*/, ''))
  return known(shape, value) as T
}

const known = (shape: Shape<unknown>, value: unknown): unknown => (shape.known ? shape.known(value) : value)

export const matches = <T>(shape: Shape<T>, value: unknown): value is T => shape.fault(value) === undefined

const that = <T>(expected: string, test: (value: unknown) => boolean): Shape<T> => ({
  fault: (value) => (test(value) ? undefined : `: ${expected} expected`),
})

export const text = that<string>('text', (value) => typeof value === 'string')
export const flag = that<boolean>('true or false', (value) => typeof value === 'boolean')
export const on = that<true>('true', (value) => value === true)
export const number = that<number>('a number', (value) => typeof value === 'number')
export const wholeNumber = that<number>('a whole number', (value) => Number.isSafeInteger(value))
export const position = that<number>('a position', (value) => Number.isSafeInteger(value) && (value as number) >= 0)
export const anything: Shape<unknown> = { fault: () => undefined }

const isPlainObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Set)

export const object = that<object>('an object', isPlainObject)

/** Names like "constructor" lead from every object to what all objects share. */
const isSafeKey = (value: unknown) =>
  typeof value === 'string' && !value.includes('__proto__') && !(value in Object.prototype)

/** Nothing lies deeper than this, so that whatever is put at a path can still be written and read. */
const longestPath = 20
const isSafePath = (keys: readonly unknown[]) => keys.length <= longestPath && keys.every(isSafeKey)

/** A name of a field, or a path of them in one text. */
export const key = that<string>('a name', (value) => typeof value === 'string' && isSafePath(keyList(value)))
export const path = that<string[]>('a path', (value) => Array.isArray(value) && isSafePath(value))

/** An id, a token or the kind of a topic; long texts and blanks are neither. */
export const id = that<string>('an id', (value) => isSafeKey(value) && /^[\w.:~/-]{1,100}$/.test(value as string))

/** The id of something that is about to be made: it will name files and addresses too. */
export const freshId = that<string>('a UUID', isUuid)

export const textUpTo = (length: number) =>
  that<string>(`text of up to ${length} characters`, (value) => typeof value === 'string' && value.length <= length)

export const day = that<string>('a day', (value) => typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value))

export const oneOf = <const T extends string | number>(...values: readonly T[]): Shape<T> =>
  that(`one of ${values.join(', ')}`, (value) => (values as readonly unknown[]).includes(value))

export const optional = <T>(shape: Shape<T>): Shape<T | undefined> => ({
  fault: (value) => (value === undefined ? undefined : shape.fault(value)),
  ...(shape.known && { known: (value) => (value === undefined ? undefined : known(shape, value)) }),
})

export const list = <T>(shape: Shape<T>): Shape<T[]> => ({
  fault(value) {
    if (!Array.isArray(value)) return ': a list expected'
    for (let i = 0; i < value.length; i++) {
      const fault = shape.fault(value[i])
      if (fault) return `.${i}${fault}`
    }
  },
  ...(shape.known && { known: (value) => (value as T[]).map((item) => known(shape, item)) }),
})

/** A list or a set that isn't longer than anybody needs; that is asked first, so that a long one costs nothing. */
export const upTo = <T extends readonly unknown[] | ReadonlySet<unknown>>(most: number, shape: Shape<T>): Shape<T> => ({
  fault(value) {
    const size = Array.isArray(value) ? value.length : value instanceof Set ? value.size : 0
    return size > most ? `: up to ${most} expected` : shape.fault(value)
  },
  ...(shape.known && { known: shape.known }),
})

export const setOf = <T>(shape: Shape<T>): Shape<Set<T>> => ({
  fault(value) {
    if (!(value instanceof Set)) return ': a set expected'
    for (const item of value) {
      const fault = shape.fault(item)
      if (fault) return fault
    }
  },
})

/** A list of fixed length. */
export const tuple = <const T extends readonly unknown[]>(...shapes: { [I in keyof T]: Shape<T[I]> }): Shape<T> => ({
  fault(value) {
    if (!Array.isArray(value) || value.length > shapes.length) return `: a list of ${shapes.length} expected`
    for (let i = 0; i < shapes.length; i++) {
      const fault = shapes[i]!.fault(value[i])
      if (fault) return `.${i}${fault}`
    }
  },
  known: (value) => (value as T).map((item, i) => known(shapes[i]!, item)),
})

/** A map with any keys. */
export const mapOf = <T>(shape: Shape<T>): Shape<Record<string, T>> => ({
  fault(value) {
    if (!isPlainObject(value)) return ': an object expected'
    for (const key in value) {
      const fault = shape.fault(value[key])
      if (fault) return `.${key}${fault}`
    }
  },
  ...(shape.known && {
    known: (value) =>
      Object.fromEntries(Object.entries(value as object).map(([key, item]) => [key, known(shape, item)])),
  }),
})

/** These fields; a page may say more than this server knows, which goes no further. */
export const record = <T extends object>(fields: { [K in keyof T]: Shape<T[K]> }): Shape<T> => {
  const keys = Object.keys(fields) as (keyof T & string)[]
  return {
    fault(value) {
      if (!isPlainObject(value)) return ': an object expected'
      for (const key of keys) {
        const fault = fields[key].fault(value[key])
        if (fault) return `.${key}${fault}`
      }
    },
    known: (value) =>
      Object.fromEntries(
        keys.filter((key) => key in (value as T)).map((key) => [key, known(fields[key], (value as T)[key])]),
      ),
  }
}

export const both = <A, B>(first: Shape<A>, second: Shape<B>): Shape<A & B> => ({
  fault: (value) => first.fault(value) ?? second.fault(value),
  ...(first.known &&
    second.known && {
      known: (value) => ({ ...(known(first, value) as object), ...(known(second, value) as object) }),
    }),
})

export const either = <T extends readonly unknown[]>(...shapes: { [I in keyof T]: Shape<T[I]> }): Shape<T[number]> => ({
  fault(value) {
    let fault: string | undefined
    for (const shape of shapes) {
      fault = shape.fault(value)
      if (fault === undefined) return undefined
    }
    return fault
  },
  known: (value) => known(shapes.find((shape) => matches(shape, value))!, value),
})
