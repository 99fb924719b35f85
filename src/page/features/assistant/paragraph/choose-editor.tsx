/*
 * Draws the dialog in which a writer picks checks and starts them. The picked ids live in local
 * state as an ordered list, and the start button's event is rebuilt from that list at each render.
 * What `info` holds decides where the choice goes: 'live' and 'copy' are plain words that lead to
 * edits of the text or of a copy, while an object is the wish of an editing session and goes on to
 * 'run-ai-checks'. The start button stays disabled until something is picked and, where the style
 * guide check is among the picks, until the document has such a guide.
 */
import { useState } from 'react'
import { type CheckId, paragraphChecks, styleGuide } from '#domain/assistant'
import type { Id } from '#domain/ids'
import { type AppEvent, event, type Modals, type ModalView, view } from '#page/core'
import { cn, modalTitleId, UiAlert, UiDialogContent, UiIcon, UiPressable } from '#page/kit'
import { OnlyBeat } from '../live/only-beat'

/**
 * The two words are ruled out first, since only the object form has fields to spread. The beat
 * goes along just with those two; a wish already says which paragraph it is about. The ids are
 * copied for 'run-ai-checks', whose wish is built afresh here.
 */
function startEvent(info: Modals['choose-editor'], checks: readonly CheckId[], beatId?: Id): AppEvent {
  if (info === 'live') return event('start-ai-edits', { checks, beatId })
  return info === 'copy'
    ? event('start-edits-in-copy', { checks, beatId })
    : event('run-ai-checks', { ...info, checks: [...checks] })
}

/** Which editors go through the text, and in what order: each works on what the one before it has made. */
export const ChooseEditor: ModalView<'choose-editor'> = view('assistant/choose-editor', ({ info }, context) => {
  const { subscribe, translate } = context
  // The order in this array is the order of picking, and it is handed on unchanged.
  const [checks, setChecks] = useState<readonly CheckId[]>([])
  const document = subscribe('document')
  // True too while no document is there. It both blocks the start and brings up the button that
  // creates the guide.
  const lacksGuide = checks.includes('custom-style-guide') && !(document && styleGuide(document))
  const isLive = info === 'live'
  // Whoever has the pages of one beat before them means these.
  const beatId = typeof info === 'string' ? subscribe('focused-beat-id') : undefined
  // Picking a second time takes an id out and moves the later ones up: with a, b, c picked,
  // pressing b leaves a, c, so c goes from 3 to 2. Pressing b once more puts it last, as a, c, b.
  // A new array is made each time, because React compares state by identity.
  const toggle = (id: CheckId) =>
    setChecks(checks.includes(id) ? checks.filter((each) => each !== id) : [...checks, id])
  return (
    <UiDialogContent
      title={translate('assistant.choose-editor', 'Choose editor')}
      titleId={modalTitleId}
      className="tw:max-w-138"
      buttons={[
        lacksGuide && {
          key: 'guide',
          className: 'tw:mr-auto',
          variant: 'outline',
          label: translate('assistant.create-guide', 'Create style guide'),
          event: event('create-style-guide'),
        },
        { key: 'cancel', label: translate('dialog.cancel', 'Cancel'), event: event('close-modal') },
        {
          key: 'start',
          label: isLive ? translate('assistant.activate', 'Activate') : translate('assistant.start', 'Start AI edits'),
          disabled: checks.length === 0 || lacksGuide,
          event: startEvent(info, checks, beatId),
        },
      ]}
      bodyClassName="tw:grid tw:grid-cols-2 tw:gap-2 tw:phone:grid-cols-1"
    >
      {beatId && <OnlyBeat beatId={beatId} />}
      {isLive && (
        <UiAlert
          role="note"
          className="tw:col-span-full"
          icon="phosphor/lightbulb"
          title={translate('assistant.live', 'AI Editor Agent')}
          label={
            <>
              {translate('assistant.live-info', 'Your writing will be edited live by an AI agent.')}
              <br />
              {translate('assistant.live-end', 'Click the button again to finalize and review changes.')}
            </>
          }
        />
      )}
      {paragraphChecks.map(({ id, label, description, icon }) => {
        // indexOf gives -1 for an id that is not picked, so its place is 0 and counts as
        // unpressed. The first pick has index 0 and shows 1.
        const place = checks.indexOf(id) + 1
        return (
          <UiPressable
            key={id}
            aria-pressed={place > 0}
            className={cn(
              'tw:grid tw:grid-cols-[20px_1fr_auto] tw:content-start tw:gap-x-2.5 tw:gap-y-1 tw:rounded-lg tw:p-3 tw:text-left tw:inset-ring tw:inset-ring-border tw:hover:bg-light-ui-off/50 tw:hover:shadow-small',
              place > 0 && 'tw:bg-light-ui-off tw:shadow-small tw:inset-ring-mark',
            )}
            onClick={() => toggle(id)}
          >
            <UiIcon icon={icon} size={20} />
            <span className="tw:font-medium">{translate(`assistant.edit-${id}`, label)}</span>
            {place > 0 && (
              <span className="tw:flex tw:items-center tw:font-semibold tw:text-primary">
                <UiIcon icon="phosphor/check" size={16} />
                {place}
              </span>
            )}
            <span className="tw:col-start-2 tw:col-end-4 tw:text-xs tw:text-muted-foreground">
              {translate(`assistant.about-${id}`, description)}
            </span>
          </UiPressable>
        )
      })}
    </UiDialogContent>
  )
})
