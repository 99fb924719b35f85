import { type AppDb, documentTopicKinds, type ModalEntry, type Subscribe } from '#page/core'
import type { CommandContexts, Condition, ContextName } from './types'

declare module './types' {
  interface CommandContexts {
    'desk-page': true
    'draft-page': true
    'off-desk': true
    'document-page': true
    'document-view': true
    'document-loaded': true
    'history-page': true
    'editable-document': true
    'read-only': true
    'paragraph-focused': true
    'text-selected': true
    'block-selection': true
    'board-open': true
    'export-dialog-open': true
    'palette-open': true
    'palette-allowed': true
    desktop: true
  }
}

type Tests = { [C in ContextName]?: (read: Subscribe, db: AppDb) => boolean }

const topicIs =
  (...kinds: string[]) =>
  (_read: Subscribe, { topic }: AppDb) =>
    kinds.includes(topic[0])

const modalIs =
  (key: ModalEntry['modalKey']) =>
  (read: Subscribe): boolean =>
    read('modal-open?') && read('modal-entry')?.modalKey === key

const showsBoard = (read: Subscribe) => ['board', 'treatment'].includes(read('workspace-view'))

const historyKinds = ['snapshots', 'revisions', 'snapshots/compare', 'snapshots/compare-current']

export const contexts = {
  'desk-page': topicIs('desk', 'desk/project-folder'),
  'draft-page': topicIs('drafts'),
  'off-desk': (_read, { topic }) => topic[0] !== 'desk' && topic[0] !== 'desk/project-folder',
  'document-page': (_read, { topic }) => documentTopicKinds.has(topic[0]),
  'document-view': (read, db) => documentTopicKinds.has(db.topic[0]) && !showsBoard(read),
  'document-loaded': (_read, { document }) => document !== undefined,
  'history-page': topicIs(...historyKinds),
  'editable-document': (read, { topic }) => topic[0] === 'drafts' && read('can-edit-topic?'),
  'read-only': (read) => !read('can-edit-topic?'),
  'paragraph-focused': (_read, { ui }) => ui.focusState?.paragraphId !== undefined,
  'text-selected': (_read, { ui }) => (ui.focusState?.length ?? 0) > 0 && !ui.blockSelection?.active,
  'block-selection': (_read, { ui }) => ui.blockSelection?.active === true,
  'board-open': showsBoard,
  'export-dialog-open': modalIs('export'),
  'palette-open': modalIs('palette'),
  'palette-allowed': (read, { currentAccount }) => currentAccount !== undefined && !read('modal-open?'),
  desktop: (_read, { env }) => env.desktop === true,
} satisfies Tests

/** Which of two commands on one key is meant: the one that asks for the rarer situation. */
const ranks: Readonly<Record<string, number>> = {
  'text-selected': 100,
  'note-open': 97,
  'palette-open': 95,
  'change-menu-open': 90,
  'export-dialog-open': 90,
  'help-open': 90,
  'notes-list-open': 85,
  'search-open': 80,
  'change-browser': 75,
  'revert-mode': 72,
  'breakdown-mode': 71,
  'block-selection': 70,
  'number-input': 70,
  'format-check-open': 65,
  'alt-zoom': 60,
  'comments-focus': 60,
  'board-open': 55,
  'paragraph-has-alternates': 45,
  'escape-dismissable': 40,
  'escape-layer': 35,
  'paragraph-focused': 30,
  'changes-shown': 30,
  'desk-page': 20,
  'draft-page': 20,
  'history-page': 20,
  'document-view': 15,
  'body-focus': 0,
}

/** Dialogs with letters of their own. */
export const lettersInDialogs: ReadonlySet<Condition> = new Set([
  'export-dialog-open',
  'palette-open',
  'change-menu-open',
  'help-open',
])

const ordinary = 10

export const rankOf = (condition: Condition): number => ranks[condition.replace('!', '')] ?? ordinary

/** Answers whether a condition holds, asking each context at most once. */
export function conditionTest(tests: Tests, read: Subscribe, db: AppDb): (condition: Condition) => boolean {
  const known = new Map<string, boolean>()
  const holds = (name: ContextName): boolean => {
    let answer = known.get(name)
    if (answer === undefined) known.set(name, (answer = tests[name]?.(read, db) === true))
    return answer
  }
  return (condition) =>
    condition.startsWith('!')
      ? !holds(condition.slice(1) as keyof CommandContexts)
      : holds(condition as keyof CommandContexts)
}
