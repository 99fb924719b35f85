/** Splits '[label:value]' or '(label:value)' into its parts; nothing when the text has another form. */
const parts = (text: string, form: RegExp): { label: string | undefined; value: string } | undefined => {
  const match = form.exec(text)
  return match ? { label: match[1], value: match[2]! } : undefined
}
const arbitraryValue = /^\[(?:([a-z0-9_][a-z0-9_-]*):)?(.+)\]$/i
const arbitraryVariable = /^\((?:([a-z0-9_][a-z0-9_-]*):)?(.+)\)$/i

const unit = '%|px|r?em|[sdl]?v(?:[hwib]|min|max)|p[tc]|in|[cm]m|cap|ch|ex|r?lh|cq(?:[whib]|min|max)'
const length = new RegExp(String.raw`\d+(?:${unit})|\b(?:calc|min|max|clamp)\(.+\)|^0$`)
const colorFunction = /^(?:rgba?|hsla?|hwb|(?:ok)?(?:lab|lch)|color-mix)\(.+\)$/
const image = /^(?:url|image|image-set|cross-fade|element|(?:repeating-)?(?:linear|radial|conic)-gradient)\(.+\)$/
const shadow = /^(?:inset_)?-?(?:(?:\d+(?:\.\d+)?|\.\d+)[a-z]+|0)_-?(?:(?:\d+(?:\.\d+)?|\.\d+)[a-z]+|0)/

const isNumber = (text: string) => text !== '' && !Number.isNaN(Number(text))
const never = () => false
const always = () => true

/** Labelled: one of the labels. Without a label: what the value itself says. */
const inForm =
  (form: RegExp, labels: readonly string[], unlabelled: (value: string) => boolean) =>
  (text: string): boolean => {
    const found = parts(text, form)
    if (!found) return false
    return found.label === undefined ? unlabelled(found.value) : labels.includes(found.label)
  }
const value = (labels: readonly string[], unlabelled: (value: string) => boolean) =>
  inForm(arbitraryValue, labels, unlabelled)
const variable = (labels: readonly string[], unlabelled: (value: string) => boolean) =>
  inForm(arbitraryVariable, labels, unlabelled)

/** The built-in tests. Their order is their number in compiled tables. */
export const builtIn = {
  isAny: always,
  isAnyNonArbitrary: (text: string) => !arbitraryValue.test(text) && !arbitraryVariable.test(text),
  isArbitraryValue: (text: string) => arbitraryValue.test(text),
  isArbitraryVariable: (text: string) => arbitraryVariable.test(text),
  isFraction: (text: string) => /^\d+(?:\.\d+)?\/\d+(?:\.\d+)?$/.test(text),
  isNumber,
  isInteger: (text: string) => text !== '' && Number.isInteger(Number(text)),
  isPercent: (text: string) => text.endsWith('%') && isNumber(text.slice(0, -1)),
  isTshirtSize: (text: string) => /^(?:\d+(?:\.\d+)?)?(?:xs|sm|md|lg|xl)$/.test(text),
  isNamedContainerQuery: (text: string) => /^@container(?:-size|-normal)?\/./.test(text),
  isArbitraryLength: value(['length'], (text) => length.test(text) && !colorFunction.test(text)),
  isArbitraryNumber: value(['number'], isNumber),
  isArbitraryWeight: value(['number', 'weight'], always),
  isArbitraryFamilyName: value(['family-name'], never),
  isArbitraryPosition: value(['position', 'percentage'], never),
  isArbitrarySize: value(['length', 'size', 'bg-size'], never),
  isArbitraryImage: value(['image', 'url'], (text) => image.test(text)),
  isArbitraryShadow: value(['shadow'], (text) => shadow.test(text)),
  isArbitraryVariableLength: variable(['length'], never),
  isArbitraryVariableFamilyName: variable(['family-name'], never),
  isArbitraryVariablePosition: variable(['position', 'percentage'], never),
  isArbitraryVariableSize: variable(['length', 'size', 'bg-size'], never),
  isArbitraryVariableImage: variable(['image', 'url'], never),
  isArbitraryVariableShadow: variable(['shadow'], always),
  isArbitraryVariableWeight: variable(['number', 'weight'], always),
} satisfies Record<string, (text: string) => boolean>

export type ValidatorName = keyof typeof builtIn

export const builtInNames = Object.keys(builtIn) as ValidatorName[]

/** References to the built-in tests, for configurations. */
export const validators = Object.fromEntries(builtInNames.map((name) => [name, { $v: name }])) as {
  [N in ValidatorName]: { $v: N }
}
