/** A UUID in lower case, unless the record that holds it says otherwise. */
export type Id = string

/** Milliseconds since 1970, UTC. */
export type Time = number

/** 'yyyy-MM-dd', without a time zone. */
export type Day = string

const uuidPattern = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/

export const isUuid = (value: unknown): value is Id => typeof value === 'string' && uuidPattern.test(value)

export const newId = (): Id => crypto.randomUUID()
