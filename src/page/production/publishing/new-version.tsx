/*
 * Lets somebody put together a new schedule board and sends the result off as one event. The
 * component keeps only what departs from the document: a typed name, scripts left out, versions
 * picked and settings changed. On each render these are laid over the current versions and
 * settings, so the form shows the merged picture. Creating closes the modal and dispatches
 * create-schedule-version. The dialog is reached through open-new-version-dialog, whose modal key
 * has to match the one declared in Modals.
 */
import { useState } from 'react'
import { documentTitle } from '#domain/document'
import type { Id } from '#domain/ids'
import { currentVersions, entitiesOf, type ScheduleSettings, settingsOf } from '#domain/schedule'
import { defineEvents, event, type NoParams, view } from '#page/core'
import { cn, formatLongDateTime, modalTitleId, UiCheckbox, UiDialogContent, UiSelect, UiTextField } from '#page/kit'
import { BoardSettings } from '../schedule'

declare module '#page/core' {
  interface Events {
    'open-new-version-dialog': NoParams
  }
  interface Modals {
    'new-schedule-version': undefined
  }
}

export const events = defineEvents({
  'open-new-version-dialog': () => ({ dispatch: [event('open-modal', { modalKey: 'new-schedule-version' })] }),
})

/** A new board: of which scripts, in which versions, and how it counts days and hours. */
export const NewVersionDialog = view('production/new-version', (_props, { subscribe, dispatch, translate }) => {
  const document = subscribe('document')
  const [name, setName] = useState('')
  // Holds the scripts left out, not those taken in, so a script that joins the document while the
  // dialog is open starts out ticked.
  const [excluded, setExcluded] = useState<ReadonlySet<Id>>(new Set())
  const [chosen, setChosen] = useState<Readonly<Record<Id, Id>>>({})
  // Just the fields that were touched, and just these are sent as settings; the form below shows
  // them over settingsOf(document).
  const [changed, setChanged] = useState<ScheduleSettings>({})
  if (!document) return null
  const published = entitiesOf(document, 'schedule/script-version', document.production?.['scriptVersions'])
  // A picked version wins over the current one: current {a: 1, b: 2} with chosen {b: 3} gives {a:
  // 1, b: 3}. A pick outlasts unticking its script and is there again once the script is ticked.
  const versions = { ...currentVersions(document), ...chosen }
  const create = () => {
    dispatch(event('close-modal'))
    // A name of nothing but blanks is left out of the event altogether. Left-out scripts are
    // filtered here, at the last moment, because their rows have to stay in the list to be ticked
    // again.
    dispatch(
      event('create-schedule-version', {
        ...(name.trim() && { name: name.trim() }),
        settings: changed,
        scriptVersions: Object.fromEntries(Object.entries(versions).filter(([scriptId]) => !excluded.has(scriptId))),
      }),
    )
  }
  return (
    <UiDialogContent
      title={translate('schedule.create-version', 'New board')}
      titleId={modalTitleId}
      bodyClassName="tw:flex tw:flex-col tw:gap-4"
      buttons={[
        { variant: 'outline', label: translate('dialog.cancel', 'Cancel'), event: event('close-modal') },
        { label: translate('schedule.create', 'Create'), onClick: create },
      ]}
    >
      <UiTextField
        label={translate('schedule.new-board-name', 'Board name')}
        value={name}
        autoFocus
        onChange={(typed) => setName(String(typed ?? ''))}
        onKeyDown={({ key, nativeEvent }) => {
          // An Enter that confirms an input-method composition belongs to the text, so it must not
          // create the board.
          if (key === 'Enter' && !nativeEvent.isComposing) create()
        }}
      />
      <ul className="tw:grid tw:gap-1">
        {Object.entries(versions).map(([scriptId, versionId]) => {
          const title = documentTitle(subscribe('script-by-id', scriptId) ?? {}, { translate })
          const isLeftOut = excluded.has(scriptId)
          return (
            <li key={scriptId} className={cn('tw:flex tw:items-center tw:gap-3', isLeftOut && 'tw:opacity-50')}>
              <UiCheckbox
                className="tw:min-w-0 tw:flex-1"
                label={<span className="tw:written tw:truncate">{title}</span>}
                checked={!isLeftOut}
                onChange={(isIn) => {
                  // The set is replaced, not changed in place: React skips the render when a
                  // setter gets the same object again.
                  const others = [...excluded].filter((id) => id !== scriptId)
                  setExcluded(new Set(isIn ? others : [...others, scriptId]))
                }}
              />
              <UiSelect
                aria-label={translate('schedule.version-of', 'Version of %1', [title])}
                disabled={isLeftOut}
                value={versionId}
                options={published
                  .filter((version) => version.scriptId === scriptId)
                  .toSorted((a, b) => b.publishedAt - a.publishedAt)
                  .map(({ id, description, publishedAt }) => ({
                    value: id,
                    label: description || formatLongDateTime(publishedAt),
                    written: true,
                  }))}
                onChange={(id) => id && setChosen({ ...chosen, [scriptId]: id })}
              />
            </li>
          )
        })}
      </ul>
      <BoardSettings
        settings={{ ...settingsOf(document), ...changed } as ReturnType<typeof settingsOf>}
        onChange={({ field, value }) => setChanged({ ...changed, [field]: value })}
      />
    </UiDialogContent>
  )
})
