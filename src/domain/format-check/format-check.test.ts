/*
 * Checks which issues a small script raises, and what the script looks like once a fix has been
 * applied. Scripts are written as short lines, from which `script` builds a state with the ids p0,
 * p1 and so on by position. The first table compares the issues as strings, the second runs the
 * operations of `formatFixOps` through `applyOps` and writes the result as lines again.
 */
import { expect, test } from 'vitest'
import { type DocumentState, newParagraph, type Paragraph, paragraphsOfOrder } from '#domain/document'
import { applyOps } from '#domain/operations'
import { type FormatFixId, formatFixOps, formatIssues } from '.'

/**
 * An object is for paragraphs that a line can't express, such as a picture or a scene with a beat.
 */
type Line = string | Partial<Paragraph>

/** A script out of lines such as "character JOHN". */
function script(...lines: readonly Line[]): DocumentState {
  const paragraphs = lines.map((line, index) => {
    // Just one space parts the kind from the text, and further ones belong to the text: "scene
    // Int. Hall" holds " Int. Hall". An empty line falls back to an action without words.
    const [, kind = 'action', text = ''] = typeof line === 'string' ? (/^(\S+) ?(.*)$/s.exec(line) ?? []) : []
    const more = typeof line === 'string' ? { content: { text } } : line
    // An object has to bring its own kind. It gets no content unless it has some itself.
    return newParagraph(typeof line === 'string' ? kind : line.kind!, { withId: `p${index}`, ...more })
  })
  return {
    document: {
      order: paragraphs.map(({ id }) => id),
      paragraphs: Object.fromEntries(paragraphs.map((paragraph) => [paragraph.id, paragraph])),
    },
  }
}

/**
 * The order of the ids counts: the paragraph where the issue shows comes first, then the other one
 * it involves.
 */
const found = (state: DocumentState) => formatIssues(state).map(({ kind, ids }) => `${kind} ${ids.join(' ')}`)

const picture = { kind: 'image', imageKey: 'a.png' }

// The lists are compared in order, so they also pin down the order of the rules within a
// paragraph, as with the lost parenthetical, which breaks three at once. Among the planned scenes
// p1 is missing because it has no beat, and none of them counts as a blank line, since scenes are
// exempt from that rule.
test.each<[string, Line[], string[]]>([
  ['one blank paragraph is a new script', ['action'], []],
  ['of two blank ones both are too many', ['action', 'action'], ['blank-line p0', 'blank-line p1']],
  ['a picture needs no words', ['action x', picture], []],
  ['spaces before a heading', ['scene  Int. Hall', 'scene   '], ['starts-with-space p0']],
  [
    'the same speaker goes on',
    ['character JOHN', 'dialogue a', 'parens (b)', 'dialogue c', 'character John', 'dialogue d'],
    ['same-subsequent-char p0 p4'],
  ],
  ['but not over an action', ['character JOHN', 'dialogue a', 'action b', 'character John', 'dialogue c'], []],
  [
    'a cue right under the same one has no speech',
    ['character JOHN', 'character JOHN', 'dialogue a'],
    ['char-without-dialogue p0'],
  ],
  ['speech out of nowhere', ['dialogue Hi'], ['dialogue-without-char p0']],
  [
    'a lost parenthetical',
    ['action a', 'parens beat'],
    ['parents-not-followed-by-dialogue p1', 'parens-invalid-previous p1', 'parenthetical-not-in-parens p1'],
  ],
  [
    'planned scenes',
    [{ kind: 'scene', beatId: 'a' }, { kind: 'scene' }, { kind: 'scene', beatId: 'b' }, 'action x'],
    ['empty-beat-scenes p0 p2'],
  ],
])('%s', (_what, lines, issues) => {
  expect(found(script(...lines))).toEqual(issues)
})

// An empty paragraph reads as its kind and a space, such as "action ". In "dialogue  there." the
// second space is part of the speech that was cut off.
test.each<[FormatFixId, string, string[], string[]]>([
  [
    'contains-parens/create-parenthetical',
    'p1',
    ['character A', 'dialogue Hi (beat) there.'],
    ['character A', 'dialogue Hi ', 'parens (beat)', 'dialogue  there.'],
  ],
  [
    'contains-parens/create-parenthetical',
    'p1',
    ['character A', 'dialogue Hi (beat)'],
    ['character A', 'dialogue Hi ', 'parens (beat)'],
  ],
  ['parenthetical-not-in-parens/add-parens', 'p0', ['parens beat'], ['parens (beat)']],
  ['parenthetical-not-in-parens/add-parens', 'p0', ['parens (beat'], ['parens (beat)']],
  [
    'same-subsequent-char/combine',
    'p0',
    ['character A', 'dialogue x', 'character a', 'dialogue y'],
    ['character A', 'dialogue x', 'dialogue y'],
  ],
  [
    'same-subsequent-char/add-action',
    'p0',
    ['character A', 'dialogue x', 'character a'],
    ['character A', 'dialogue x', 'action ', 'character a'],
  ],
  ['same-subsequent-char/combine', 'p0', ['character A', 'dialogue x'], ['character A', 'dialogue x']],
  [
    'char-without-dialogue/add-dialogue',
    'p0',
    ['character A', 'parens (b)'],
    ['character A', 'parens (b)', 'dialogue '],
  ],
  ['dialogue-without-char/insert-char', 'p0', ['dialogue x'], ['character ', 'dialogue x']],
  ['starts-with-space/delete', 'p0', ['action   x y'], ['action x y']],
])('%s mends %s of %j', (fix, id, before, after) => {
  const state = script(...before)
  const mended = applyOps(state, formatFixOps(state, id, fix, newParagraph))
  // Ids are left out, as those of inserted paragraphs can't be foretold.
  expect(paragraphsOfOrder(mended).map(({ kind, content }) => `${kind} ${content?.text}`)).toEqual(after)
})
