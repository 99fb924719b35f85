/*
 * Registers help with the page: its events, the dialog, a button in the workspace, the finds in
 * the palette and the keyboard commands. The list of guides is fetched once the page is quiet
 * after the start, and the dialog and the knowledge base read it from the `help-articles`
 * subscription. The dialog and the events of the knowledge base come through dynamic imports,
 * apart from the code here.
 */
import {
  defineEvents,
  defineFeature,
  defineSubscriptions,
  dissoc,
  type Environment,
  event,
  whenQuiet,
} from '#page/core'
import { lazyPart } from '#page/kit'
import { remoteQuery } from '#protocol'
import { type CommandEntry, everywhere } from '../commands'
import { HelpButton } from './button'
import type { HelpView } from './types'
import './types'

const HelpDialog = lazyPart<{ info?: { view?: HelpView; subject?: string; details?: string } }>(
  async () => (await import('./dialog')).HelpDialog,
)

/**
 * Key, label and view of the commands that switch the view while the dialog is open.
 */
const views = [
  ['q', 'Support: Question', 'search'],
  ['p', 'Support: Problem', 'support-form'],
  ['f', 'Support: Feedback', 'feature-request'],
] as const

/**
 * The same test that decides in the dialog whether the cards for the form are shown. A missing
 * config counts as no.
 */
const takesReports = ({ clientConfig }: Environment) => clientConfig?.crashReport.enabled === true

/** Answers where the question comes up, and the way to somebody who has more of them. */
export const help = defineFeature({
  name: 'help',
  events: defineEvents({
    'help/toggle': ({ read }, info) => {
      // Only help itself counts as open. While another modal is shown, this opens help instead of
      // closing that one.
      const isOpen = read('modal-open?') && read('modal-entry')?.modalKey === 'help'
      return {
        dbUpdates: [dissoc(['ui'], 'supportMessage')],
        dispatch: [isOpen ? event('close-modal') : event('open-modal', { modalKey: 'help', info })],
      }
    },
  }),
  // Who has no line has questions, too.
  start: ({ dispatch }) => void whenQuiet(() => dispatch(event('remote-query-fetch', remoteQuery('help-articles')))),
  subscriptions: defineSubscriptions({ 'help-articles': () => remoteQuery('help-articles') }),
  laterEvents: async () => (await import('./knowledge-base')).events,
  paletteFinds: {
    help: {
      kind: 'words',
      order: 30,
      for: 'all',
      // `name` is what was typed in the palette. The way to the support passes it on as the
      // subject, which then heads the message.
      items: ({ db, translate }, name) => [
        {
          label: translate('palette.search-help', "Search knowledge base for '%1'"),
          name,
          icon: 'phosphor/question',
          events: [event('open-knowledge-base', { query: name })],
        },
        ...(takesReports(db.env)
          ? [
              {
                label: translate('palette.ask-support', "Contact support about '%1'"),
                name,
                icon: 'phosphor/question' as const,
                events: [event('help/toggle', { view: 'support-form', subject: `I was looking for '${name}'` })],
              },
            ]
          : []),
      ],
    },
  },
  modals: { help: HelpDialog },
  workspaceParts: { help: { place: 'page-indicator', order: 90, view: HelpButton } },
  commandContexts: { 'help-open': (read) => read('modal-open?') && read('modal-entry')?.modalKey === 'help' },
  commands: {
    help: everywhere([
      ...views.map(
        ([key, label, view]): CommandEntry => ({
          labels: [label],
          shortcut: { key },
          events: [event('open-modal', { modalKey: 'help', info: { view } })],
          whenAny: ['help-open'],
          // The search is there for everybody, the two forms only where reports are taken.
          visible: (read) => view === 'search' || takesReports(read('env')),
        }),
      ),
      {
        labels: ['Support', 'Help', 'Contact support', 'Question', 'Feedback', 'Problem', 'Bug report'],
        icon: 'phosphor/question',
        shortcut: { mod: true, key: '/' },
        events: [event('help/toggle', {})],
      },
      {
        labels: ['Search in knowledge base'],
        icon: 'phosphor/question',
        shortcut: { alt: true, shift: true, keyCode: 191, keyLabel: '?' },
        events: [event('open-knowledge-base', {})],
      },
    ]),
  },
})
