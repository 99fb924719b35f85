import { useEffect } from 'react'
import { event, view } from '#page/core'
import { SettingsRow, UiAlert, UiKitButton } from '#page/kit'
import type { SnapshotFiles } from '#protocol'

/** No writer keeps more of one draft. */
const all = Number.MAX_SAFE_INTEGER

const Recovery = view<{ known: SnapshotFiles }>('desktop-app/recovery', ({ known }, context) => {
  const { subscribe, translate } = context
  const scripts = subscribe('desk-scripts')
  return (
    <section className="tw:flex tw:flex-col tw:gap-2" aria-labelledby="backups-recovery">
      <h3 id="backups-recovery" className="tw:font-semibold">
        {translate('backups.recovery', 'Local Backups Recovery')}
      </h3>
      <p className="tw:text-muted-foreground">
        {translate('backups.how', 'A backup becomes a script of its own. What you have stays as it is.')}
      </p>
      {Object.entries(known).map(([draftId, files]) => {
        const script = scripts.find(({ draftIds }) => draftIds.includes(draftId))
        const title = script?.title || (script ? translate('desk.untitled', 'Untitled') : draftId)
        const recover = (label: string, count: number) => (
          <UiKitButton
            variant="outline"
            size="sm"
            label={label}
            aria-label={`${label}: ${title}`}
            event={event('recover-backups', { draftId, count })}
          />
        )
        return (
          <SettingsRow
            key={draftId}
            label={<span className="tw:font-script">{title}</span>}
            description={
              files.length === 1
                ? translate('backups.one', '1 backup')
                : translate('backups.count', '%1 backups', [files.length])
            }
          >
            {recover(translate('backups.latest', 'Latest'), 1)}
            {recover(translate('backups.all', 'All'), all)}
          </SettingsRow>
        )
      })}
    </section>
  )
})

/** Where copies of scripts go, and a way back from them. */
export const BackupsPage = view('desktop-app/backups-page', (_props, context) => {
  const { subscribe, dispatch, translate, env } = context
  const { folder, known = {} } = subscribe('backups') ?? {}
  useEffect(() => {
    if (env.desktop) dispatch(event('list-snapshots'))
  }, [])
  if (subscribe('current-account')?.guest) return <p>{translate('backups.guest', 'You are a guest')}</p>
  return (
    <div className="tw:flex tw:flex-col tw:gap-6">
      <p className="tw:text-muted-foreground">
        {translate('backups.hint', 'Choose where automatic copies of your scripts are saved.')}
      </p>
      {env.desktop ? (
        <SettingsRow
          label={translate('backups.local', 'Local backups')}
          description={
            folder === undefined
              ? translate('backups.choose-folder-hint', 'Choose a folder for automatic backups on this computer.')
              : `${translate('backups.saved-when', 'Saved when you stop editing a script.')} ${folder}`
          }
        >
          <UiKitButton
            variant="outline"
            size="sm"
            label={
              folder === undefined
                ? translate('backups.choose-folder', 'Choose folder')
                : translate('backups.change-folder', 'Change folder')
            }
            event={event('choose-backup-folder')}
          />
        </SettingsRow>
      ) : (
        <UiAlert
          label={translate(
            'backups.get-app',
            'We recommend using the desktop app for local backups and extended offline support.',
          )}
          action={
            <UiKitButton
              variant="outline"
              size="sm"
              label={translate('backups.get', 'Get app')}
              event={event('offer-app')}
            />
          }
        />
      )}
      {Object.keys(known).length > 0 && <Recovery known={known} />}
    </div>
  )
})
