/**
 * What a table has under a name that people or other programs chose. "constructor" and its like lead from every plain
 * object to what all objects share.
 */
export const lookUp = <T>(table: Readonly<Record<string, T>> | undefined, name: unknown): T | undefined =>
  table && typeof name === 'string' && Object.hasOwn(table, name) ? table[name] : undefined
