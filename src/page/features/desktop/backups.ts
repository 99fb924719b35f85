import type { Document } from '#domain/document'
import { documentToMarkdownSections, withTitleBlock } from '#domain/exchange'
import type { Id, Time } from '#domain/ids'
import {
  type AppEvent,
  defineEvents,
  type EventContext,
  event,
  type ParamsOf,
  paramsOf,
  type System,
  set,
} from '#page/core'
import { type BackupReader, type DocumentBackup, decode, encode } from '#protocol'

/** One copy is a script by the time the next one is asked for. */
const recoveryPause = 2200
const restBetweenBackups = 5 * 60_000

const titleOf = ({ read }: EventContext, draftId: Id) => {
  const open = read('current-draft-id') === draftId ? read('current-script')?.title : undefined
  return open ?? read('desk-scripts').find(({ draftIds }) => draftIds.includes(draftId))?.title ?? ''
}

const reader = ({ db, read }: EventContext): BackupReader => ({
  accountId: db.currentAccount?.id,
  draftIds: read('desk-scripts').flatMap(({ draftIds }) => draftIds),
})

/** The open draft, once for people and once for this program. */
export function documentBackup(context: EventContext): DocumentBackup {
  const { db } = context
  const document = db.document!
  const title = titleOf(context, db.topic[1]!)
  const markdown = documentToMarkdownSections(document, ['notes', 'stash'])
  return {
    ...reader(context),
    draftId: db.topic[1]!,
    title,
    markdown: withTitleBlock({ title: { text: title } }, markdown),
    document: encode(document),
  }
}

const chooseAgain = ({ translate }: EventContext) =>
  ({ label: translate('backups.choose', 'Choose'), event: event('choose-backup-folder'), keepOk: true }) as const

/** When a copy was written, as its name tells. */
const backupTime = (fileName: string): Time => Number.parseInt(fileName, 10)

export const events = defineEvents({
  'watch-for-backup': ({ db }) => ({
    dbUpdates: [set(['backups', 'last'], db.document)],
    dispatch: [{ event: event('back-up-if-changed'), delayMs: restBetweenBackups }],
  }),
  'back-up-if-changed': (context) => {
    const { document, topic, backups } = context.db
    if (topic[0] !== 'drafts' || !document || document === backups?.last) return undefined
    return {
      dbUpdates: [set(['backups', 'last'], document)],
      nativeBridge: [['backup-document', documentBackup(context)]],
    }
  },
  'choose-backup-folder': () => ({ nativeBridge: [['choose-backup-folder', {}]] }),
  // Whatever asks for a folder has its answer.
  'backup-folder-chosen': ({ db }, { path }) => ({
    dbUpdates: [set(['backups', 'folder'], path)],
    dispatch: Object.values(db.ui.toasts ?? {})
      .filter(({ action }) => action?.event?.[0] === 'choose-backup-folder')
      .map(({ id }) => event('dismiss-toast', { id })),
  }),
  'backup-folder-unusable': (context) => ({
    dispatch: [
      event('add-toast', {
        kind: 'error',
        heading: context.translate('backups.unusable', 'Cannot use directory for backups'),
        text: context.translate(
          'backups.unusable-text',
          'No access rights at chosen directory, please choose different one',
        ),
        action: chooseAgain(context),
      }),
    ],
  }),
  'snapshot-write-failed': (context, { message }) => ({
    reportError: { kind: 'backup-error', level: 'warning', data: { message } },
    dispatch: [
      event('add-toast', {
        kind: 'error',
        heading: context.translate('backups.failed', 'Could not create backup'),
        text: context.translate('backups.failed-text', 'Please check disk space or choose different folder'),
        action: chooseAgain(context),
      }),
    ],
  }),
  'list-snapshots': (context) => ({ nativeBridge: [['list-snapshots', reader(context)]] }),
  'snapshots-listed': (_context, { snapshots }) => ({ dbUpdates: [set(['backups', 'known'], snapshots)] }),

  'recover-backups': ({ db }, { draftId, count }) => ({
    dispatch: (db.backups?.known?.[draftId] ?? []).slice(0, count).map((fileName, index) => ({
      event: event('recover-backup', { draftId, fileName } as ParamsOf<'recover-backup'>),
      delayMs: index * recoveryPause,
    })),
  }),
  'recover-backup': (context, { draftId, fileName }) => ({
    nativeBridge: [['read-snapshot', { ...reader(context), draftId, fileName }]],
    dispatch: [
      event('add-toast', {
        kind: 'info',
        duration: 1000,
        text: context.translate('backups.recovering', 'recovering %1', [fileName]),
      }),
    ],
  }),
  'snapshot-read': (context, { draftId, fileName, content }) => {
    const { db, newId, translate } = context
    const written = new Date(backupTime(fileName)).toLocaleString(db.env.locale)
    const title = translate('backups.title', '%1 (backup of %2)', [
      titleOf(context, draftId) || translate('backups.recovered-script', 'Recovered script'),
      written,
    ])
    return {
      webRequest: {
        method: 'POST',
        path: '/scripts',
        params: { edition: db.appId, id: newId(), meta: { title }, document: decode(content) as Document },
        onSuccess: event('backup-recovered', { title }),
        onFailure: event('backup-not-recovered', {}),
      },
    }
  },
  'backup-recovered': ({ translate }, { title, response }) =>
    response && {
      dispatch: [
        event('fetch-desk', { force: true }),
        event('add-toast', {
          kind: 'success',
          text: translate('backups.recovered', 'Recovered as “%1”', [title]),
          action: {
            label: translate('backups.open', 'Open'),
            events: [event('close-modal'), event('switch-topic', { topic: ['drafts', response.draftId] })],
          },
        }),
      ],
    },
  'backup-not-recovered': ({ translate }, { error }) => ({
    dispatch: [
      event('add-toast', {
        kind: 'error',
        heading: translate('backups.not-recovered', 'The backup could not be recovered'),
        text: error?.message ?? translate('backups.stays', 'It stays where it is. Please try again later.'),
      }),
    ],
  }),
  'snapshot-read-failed': (_context, { message }) => ({
    dispatch: [event('backup-not-recovered', { error: { code: 'fault', message } })],
  }),
})

/** What is left behind is on the disk, too. */
export function backUpOnLeaving(system: System, next: AppEvent): void {
  const params = paramsOf(next, 'switch-topic')
  if (params && 'appOk' in params && !params.init) system.dispatch(event('back-up-if-changed'))
}
