/*
 * Takes in what the desktop program reports about itself and its troubles. Its first news fills
 * the env and backup fields of the database, sends the theme preference back over the native
 * bridge, and leads to one message at the most: a warning about an old system, or else an offer to
 * set up backups. Failed saving and printing turn into a toast or a further event, and errors of
 * the program go on to error reporting.
 */
import {
  type AppDb,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  set,
  setting,
  type ToastSpec,
  userSetting,
} from '#page/core'
import type { OperatingSystem } from '#protocol'

/**
 * A missing setting, or a value other than these two, counts as 'system'.
 */
const themePreference = (db: AppDb) => {
  const chosen = userSetting(db, setting('display', 'theme'))
  return chosen === 'day' || chosen === 'night' ? chosen : 'system'
}

/** Said once each time the program starts on a system that it isn't made for any more. */
export function unsupportedSystem(
  { translate }: EventContext,
  { type, version }: Pick<OperatingSystem, 'type' | 'version'>,
): EffectsMap {
  // Whatever isn't 'windows' gets the macOS wording, with the reported version put in for %1.
  const [message, info] =
    type === 'windows'
      ? [
          translate('desktop.old-windows', 'Unsupported Windows version'),
          translate(
            'desktop.old-windows-text',
            "Velmora requires a supported Windows version. You're currently using Windows %1. Some features may not work correctly. Please update to Windows 11 or later. In the near future, the app won't support your system anymore.",
            [version],
          ),
        ]
      : [
          translate('desktop.old-mac', 'Unsupported macOS version'),
          translate(
            'desktop.old-mac-text',
            "Velmora requires a supported macOS version. You're currently using macOS %1. Some features may not work correctly. Please update to macOS 12 or later. In the near future, the app won't support your system anymore.",
            [version],
          ),
        ]
  return { dispatch: [event('open-prompt', { severity: 'warn', message, info, noCancel: true })] }
}

/**
 * The refusal is stored and looked up under this key; were the two to differ, 'No, thanks'
 * wouldn't end the offer.
 */
const offerFlag = 'offer-backups'

/** Until somebody has chosen a folder, or doesn't want one. */
function offerBackups({ db, read, translate }: EventContext, folder: string | undefined): EffectsMap | undefined {
  // Guests and people who aren't signed in get no offer. The folder comes as a parameter because
  // the update that stores it is returned together with this toast, so `db` doesn't have it yet.
  const isWanted = db.currentAccount && !db.currentAccount.guest && !read('done-flag?', offerFlag)
  if (folder !== undefined || !isWanted) return undefined
  const toast: ToastSpec = {
    kind: 'info',
    heading: translate('backups.configure', 'Configure backups'),
    text: translate('backups.configure-text', 'Choose a directory for automatic backups.'),
    action: {
      label: translate('backups.choose-directory', 'Choose backup directory'),
      event: event('choose-backup-folder'),
      keepOk: true,
    },
    otherAnswer: { label: translate('backups.never', 'No, thanks'), event: event('set-done-flag', { key: offerFlag }) },
  }
  // Must stay the only field here, as in unsupportedSystem: the result is spread last into the
  // 'system-info' answer, where a `dbUpdates` or `nativeBridge` would replace the ones given
  // there.
  return { dispatch: [event('add-toast', toast)] }
}

export const events = defineEvents({
  'system-info': (context, { os, storeBuild, backupFolder }) => ({
    dbUpdates: [
      set(['env', 'os'], os),
      set(['env', 'storeBuild'], storeBuild),
      set(['backups', 'folder'], backupFolder),
    ],
    nativeBridge: [['set-theme', { preference: themePreference(context.db) }]],
    ...(os?.old ? unsupportedSystem(context, os) : offerBackups(context, backupFolder)),
  }),
  'desktop-error': (_context, { message, stack, cause }) => ({
    reportError: { kind: 'desktop-error', level: 'error', data: { message, stack, cause } },
  }),
  'save-finished': () => undefined,
  'print-failed': () => ({ dispatch: [event('export-failed', {})] }),
  'file-save-failed': ({ translate }, { message }) => ({
    dispatch: [
      event('add-toast', {
        kind: 'error',
        heading: translate('desktop.not-saved', 'Could not save at location.'),
        text: `${translate('desktop.not-saved-text', 'Choose a different folder.')} (${message})`,
      }),
    ],
  }),
})
