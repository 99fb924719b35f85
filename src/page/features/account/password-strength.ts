export type PasswordScore = 0 | 1 | 2 | 3 | 4

/** Words and rows of keys that guessing begins with. */
const common =
  /passwor[dt]|qwert[yz]|asdf|letmein|welcome|iloveyou|admin|login|dragon|monkey|master|abc123|12345|11111|velmora|quorvel/g

const classes = [
  [/[a-z]/, 26],
  [/[A-Z]/, 26],
  [/\d/, 10],
  [/[^A-Za-z\d]/, 33],
] as const

/** Characters that say something new: neither a repetition nor the next one in line. */
const surprises = (text: string): number =>
  [...text].filter((character, index) => {
    const step = character.charCodeAt(0) - text.charCodeAt(index - 1)
    return index === 0 || Math.abs(step) > 1
  }).length

/** How long a password would stand up to guessing, from 0 (not at all) to 4. */
export function passwordStrength(password: string, known: readonly string[] = []): PasswordScore {
  const own = known.flatMap((text) => text.toLowerCase().split(/[^a-z\d]+/)).filter((word) => word.length > 2)
  const rest = own.reduce((text, word) => text.replaceAll(word, '?'), password.toLowerCase().replace(common, '?'))
  const alphabet = classes.reduce((sum, [pattern, size]) => sum + (pattern.test(password) ? size : 0), 0)
  const bits = surprises(rest) * Math.log2(Math.max(alphabet, 2))
  return [28, 40, 56, 72].filter((enough) => bits >= enough).length as PasswordScore
}
