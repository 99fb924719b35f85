import { lockPages, pageLockCounts, unlockPagesOps } from '#domain/layout'
import { type AppEvent, defineEvents, defineFeature, defineSubscriptions, type NoParams } from '#page/core'
import { lazyPart } from '#page/kit'

declare module '#page/core' {
  interface Events {
    /** Every page keeps its number from now on; those that come between two get letters. */
    'lock-pages': { silent?: boolean }
    'unlock-all-pages': NoParams
  }
  interface Subscriptions {
    'page-locks': () => ReturnType<typeof pageLockCounts>
  }
}

const none = { times: 0, locked: 0, unlocked: 0 }

const events = defineEvents({
  'lock-pages': ({ db, read, translate }, { silent }) => {
    const { document, ui } = db
    const tell = (heading: string | undefined, text: string, kind: 'info' | 'warn' = 'info'): AppEvent => [
      'add-toast',
      { kind, text, contactSupport: true, ...(heading && { heading }) },
    ]
    if (!ui.draft?.mainDraft)
      return {
        dispatch: [tell(undefined, translate('locks.main-only', 'Page locking is disabled on alt drafts.'), 'warn')],
      }
    if (!document || !ui.analysis || ui.readOnly) return undefined
    const locking = lockPages(document, ui.analysis)
    if (!locking)
      return {
        dispatch: [
          tell(
            translate('locks.failed', 'Could not lock pages'),
            translate(
              'locks.spans',
              'A paragraph spans multiple pages. Please split into a single pagebreak per paragraph to enable page locking.',
            ),
            'warn',
          ),
        ],
      }
    const { ops, staleIds } = locking
    const hasIntro = (read('draft-settings').page?.introPages ?? 0) > 0
    return {
      docOps: ops,
      ...(staleIds.length > 0 && {
        reportError: {
          kind: 'page-lock--stale-locked-pages',
          level: 'warning',
          data: { ids: staleIds.slice(0, 10), count: staleIds.length },
        },
      }),
      dispatch: [
        ...(silent
          ? []
          : [
              tell(
                translate('locks.locked', 'Pages successfully locked'),
                translate(
                  'locks.beta',
                  'Page-locking is in beta. Please check results and contact support in case of unexpected behavior.',
                ),
              ),
            ]),
        ...(hasIntro
          ? [
              [
                'change-draft-settings',
                {
                  changes: [
                    [['page', 'firstPageSkip'], 1],
                    [['page', 'introPages'], 0],
                  ],
                },
              ] satisfies AppEvent,
              tell(
                translate('locks.intro', 'Intro pages disabled'),
                translate('locks.intro-text', 'Intro pages are currently not supported with locked pages.'),
              ),
            ]
          : []),
      ],
    }
  },
  'unlock-all-pages': ({ db: { document, ui }, translate }) => {
    const isMain = ui.draft?.mainDraft === true
    const text = isMain
      ? translate('locks.check', 'Please check results and contact support in case of unexpected behavior')
      : translate('locks.main-only', 'Page locking is disabled on alt drafts.')
    return {
      docOps: isMain && document && !ui.readOnly ? unlockPagesOps(document) : [],
      dispatch: [['add-toast', { kind: 'warn', text }]],
    }
  },
})

const LockedPages = lazyPart(async () => (await import('./settings-page')).LockedPages)

/** Pages that were handed out keep their numbers, whatever is written after that. */
export const lockedPages = defineFeature({
  name: 'locked-pages',
  events,
  subscriptions: defineSubscriptions({
    'page-locks': () => (subscribe) => {
      const [document, analysis] = [subscribe('document'), subscribe('analysis')]
      return document && analysis ? pageLockCounts(document, analysis) : none
    },
  }),
  settingsPages: {
    'production/locked-pages': {
      section: 'production',
      label: 'Locked Pages',
      order: 20,
      view: LockedPages,
      when: (subscribe) =>
        !subscribe('prose-edition?') &&
        subscribe('topic')[0] === 'drafts' &&
        subscribe('draft-ready?') &&
        subscribe('can-edit-topic?'),
    },
  },
})
