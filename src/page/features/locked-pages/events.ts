import { lockPages, unlockPagesOps } from '#domain/layout'
import { withoutUndo } from '#domain/operations'
import { type AppEvent, defineEvents, event } from '#page/core'

export const events = defineEvents({
  'lock-pages': ({ db, read, translate }, { silent }) => {
    const { document, ui } = db
    const tell = (heading: string | undefined, text: string, kind: 'info' | 'warn' = 'info'): AppEvent =>
      event('add-toast', { kind, text, contactSupport: true, ...(heading && { heading }) })
    if (!ui.draft?.mainDraft)
      return {
        dispatch: [tell(undefined, translate('locks.main-only', 'Page locking is disabled on alt drafts.'), 'warn')],
      }
    const analysis = read('paper-analysis')
    if (!document || !analysis || ui.readOnly) return undefined
    const locking = lockPages(document, analysis)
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
      // Pages are locked for a whole production: nobody who takes back a word sets them free.
      docOps: withoutUndo(ops),
      // Who works by the numbers of pages works by those of scenes, too.
      dispatchAfter: [event('assign-numbers', { lasting: true })],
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
              event('change-draft-settings', {
                changes: [
                  [['page', 'firstPageSkip'], 1],
                  [['page', 'introPages'], 0],
                ],
              }),
              tell(
                translate('locks.intro', 'Intro pages disabled'),
                translate('locks.intro-text', 'Intro pages are currently not supported with locked pages.'),
              ),
            ]
          : []),
      ],
    }
  },
  'settle-numbers': ({ db, read }, { lockPages: isFirst = false }) => {
    if (!db.ui.draft?.mainDraft || read('prose-edition?')) return undefined
    const { times, unlocked } = read('page-locks')
    const isDue = times > 0 ? unlocked > 0 : isFirst
    const numbers = event('assign-numbers', { lasting: true })
    return { dispatchAfter: [numbers, ...(isDue ? [event('lock-pages', { silent: true })] : [])] }
  },
  'unlock-all-pages': ({ db: { document, ui }, translate }) => {
    const isMain = ui.draft?.mainDraft === true
    const text = isMain
      ? translate('locks.check', 'Please check results and contact support in case of unexpected behavior')
      : translate('locks.main-only', 'Page locking is disabled on alt drafts.')
    return {
      docOps: isMain && document && !ui.readOnly ? withoutUndo(unlockPagesOps(document)) : [],
      dispatch: [event('add-toast', { kind: 'warn', text })],
    }
  },
})
