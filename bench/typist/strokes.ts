import { type Choose, pick } from '#domain/choices'

/** What another writer does to the line that has the caret, by way of the server. */
export const intrusions = ['cut before', 'cut behind', 'join above', 'join below', 'write before', 'move up'] as const
export type Intrusion = (typeof intrusions)[number]

/** One thing that a hand does, and how long it rests before the next: none at all, or so many milliseconds. */
export type Stroke = { rest?: number } & (
  | { key: string }
  /** Text on its way to becoming another, as input methods, dead keys and phones write it. */
  | { compose: readonly string[]; commit: string }
  /** A press behind a letter; both places are shares of what there is. */
  | { click: readonly [line: number, offset: number] }
  | { paste: string }
  /** Another writer's act, and the letters that are typed while it is on its way. */
  | { other: Intrusion; meanwhile: string }
)

const words =
  'a the door opens rain falls on cold glass mara waits nobody comes back from harbour she turns light off and walks out to sea while old tom counts his money quietly again'.split(
    ' ',
  )
const names = ['mara', 'tom', 'ines', 'jonas']
const composed: readonly (readonly [steps: string, commit: string])[] = [
  ['k か かn かんj かんじ', '漢字'],
  ['n ni にh にほ にほん', '日本'],
  ['´', 'é'],
  ['a', 'a'],
  ['h he hel hell hello', 'hello'],
]
const rests = [undefined, undefined, undefined, 5, 25, 70] as const

/** What a writer does in one go, as names of keys and single characters. */
const habits: readonly (readonly [weight: number, keys: (choose: Choose) => readonly string[]])[] = [
  [40, (choose) => [...`${pick(choose, words)} `]],
  [8, () => ['Backspace', ...'. ']],
  [3, () => [...'? ']],
  // Another letter than the one that was meant.
  [10, (choose) => [pick(choose, [...'abcdefghijklmnopqrstuvwxyz']), 'Backspace']],
  [8, (choose) => Array<string>(1 + choose(6)).fill('Backspace')],
  [3, (choose) => Array<string>(1 + choose(3)).fill('Delete')],
  [12, () => ['Enter']],
  [3, () => ['Enter', 'Enter']],
  [4, (choose) => ['Tab', ...pick(choose, names), 'Enter']],
  [3, () => ['Tab']],
  [3, () => ['Shift+Tab']],
  [2, (choose) => [...`int. ${pick(choose, words)}`, 'Enter']],
  [2, () => ['(']],
  [1, () => [')']],
  [6, (choose) => Array<string>(1 + choose(8)).fill(pick(choose, ['ArrowLeft', 'ArrowRight']))],
  [5, (choose) => Array<string>(1 + choose(3)).fill(pick(choose, ['ArrowUp', 'ArrowDown']))],
  [3, (choose) => [pick(choose, ['Home', 'End'])]],
  [5, (choose) => Array<string>(1 + choose(8)).fill(pick(choose, ['Shift+ArrowLeft', 'Shift+ArrowRight']))],
  [
    6,
    (choose) =>
      Array<string>(1 + choose(4)).fill(
        `Control+${pick(choose, ['', '', 'Shift+'])}Arrow${pick(choose, ['Left', 'Right'])}`,
      ),
  ],
  [4, (choose) => Array<string>(1 + choose(3)).fill(pick(choose, ['Shift+ArrowUp', 'Shift+ArrowDown']))],
  [1, () => ['Control+a']],
  [4, (choose) => Array<string>(1 + choose(3)).fill('Control+z')],
  [2, (choose) => Array<string>(1 + choose(2)).fill('Control+y')],
  [3, (choose) => [pick(choose, ['Control+b', 'Control+i'])]],
  [1, () => ['Escape']],
]

const total = habits.reduce((sum, [weight]) => sum + weight, 0)

function habit(choose: Choose): readonly string[] {
  let place = choose(total)
  for (const [weight, keys] of habits) if ((place -= weight) < 0) return keys(choose)
  return []
}

/** So many strokes of a hand that hurries, hesitates and corrects itself. */
export function typing(choose: Choose, count: number, withOthers: boolean): Stroke[] {
  const strokes: Stroke[] = []
  while (strokes.length < count) {
    const kind = choose(40)
    if (kind === 0) {
      const [steps, commit] = pick(choose, composed)
      strokes.push({ compose: steps.split(' '), commit })
    } else if (kind === 2) {
      strokes.push({ click: [choose(1000) / 1000, choose(1000) / 1000] })
    } else if (kind === 3 && choose(2) === 0) {
      strokes.push({ paste: `${pick(choose, words)} ${pick(choose, words)}` })
    } else if (kind === 1 && withOthers) {
      strokes.push({ other: pick(choose, intrusions), meanwhile: `${pick(choose, words)} ${pick(choose, words)}` })
    } else {
      const rest = pick(choose, rests)
      strokes.push(...habit(choose).map((key) => ({ key, ...(rest && { rest }) })))
    }
    // Questions, menus and suggestions open in pauses.
    if (choose(60) === 0) strokes.push({ ...strokes.pop()!, rest: 1500 })
  }
  return strokes.slice(0, count)
}

export const shown = (strokes: readonly Stroke[]): string =>
  strokes
    .map((stroke) => {
      const what =
        'key' in stroke
          ? stroke.key === ' '
            ? 'Space'
            : stroke.key
          : 'compose' in stroke
            ? `[${stroke.compose.join(' ')} → ${stroke.commit}]`
            : 'click' in stroke
              ? `(press ${stroke.click.join(' ')})`
              : 'paste' in stroke
                ? `(paste "${stroke.paste}")`
                : `{${stroke.other}, "${stroke.meanwhile}"}`
      return stroke.rest ? `${what}~${stroke.rest}` : what
    })
    .join(' ')
