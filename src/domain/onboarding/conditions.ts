/**
 * Checks and evaluates the conditions by which a branch chooses its way. `isCondition` tests the
 * shape of an unknown value, and `holds` relies on that shape without testing it again. `holds`
 * works down through `and`, `or` and `!` to a boolean or a `===`, whose operands `answerOf` looks
 * up in the answers.
 */
type Literal = string | number | boolean | null
/** A text, or what was answered at a path such as "purpose.kind", with what counts where nothing was. */
type Operand = Literal | { var: string | readonly [path: string, otherwise: Literal] }

/** What a branch asks of the answers, in a part of JSON Logic. */
export type Condition =
  | boolean
  | { '===': readonly [Operand, Operand] }
  | { and: readonly Condition[] }
  | { or: readonly Condition[] }
  | { '!': readonly [Condition] }

const isRecord = (value: unknown): value is Record<string, unknown> =>
  value !== null && typeof value === 'object' && !Array.isArray(value)

function isOperand(value: unknown): boolean {
  if (!isRecord(value)) return value === null || ['string', 'number', 'boolean'].includes(typeof value)
  const { var: place, ...others } = value
  const path = Array.isArray(place) ? place[0] : place
  return typeof path === 'string' && Object.keys(others).length === 0
}

/**
 * An object needs exactly one key, and its value has to be an array: `{ '!': true }` is refused,
 * `{ '!': [true] }` accepted. Empty `and` and `or` lists are refused too.
 */
export function isCondition(value: unknown): value is Condition {
  if (typeof value === 'boolean') return true
  const [entry, ...others] = isRecord(value) ? Object.entries(value) : []
  if (!entry || others.length > 0 || !Array.isArray(entry[1])) return false
  const [operator, parts] = entry as [string, unknown[]]
  if (operator === '===') return parts.length === 2 && parts.every(isOperand)
  if (operator === '!') return parts.length === 1 && isCondition(parts[0])
  return (operator === 'and' || operator === 'or') && parts.length > 0 && parts.every(isCondition)
}

/**
 * Walks the path key by key; array indexes work as keys. Once a key is missing, `otherwise` takes
 * the value's place, and since it is never an object, each later key yields it again. Own keys
 * alone count, so "constructor" finds nothing inherited.
 */
function answerOf(operand: Operand, answers: unknown): unknown {
  if (operand === null || typeof operand !== 'object') return operand
  const [path, otherwise] = typeof operand.var === 'string' ? [operand.var, null] : operand.var
  return path
    .split('.')
    .reduce<unknown>(
      (value, key) =>
        value !== null && typeof value === 'object' && Object.hasOwn(value, key)
          ? (value as Record<string, unknown>)[key]
          : otherwise,
      answers,
    )
}

/**
 * The comparison converts nothing: 1 and '1' differ.
 */
export function holds(condition: Condition, answers: unknown): boolean {
  if (typeof condition === 'boolean') return condition
  if ('and' in condition) return condition.and.every((part) => holds(part, answers))
  if ('or' in condition) return condition.or.some((part) => holds(part, answers))
  if ('!' in condition) return !holds(condition['!'][0], answers)
  const [one, other] = condition['===']
  return answerOf(one, answers) === answerOf(other, answers)
}
