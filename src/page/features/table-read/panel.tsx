/*
 * Builds the panel beside the script for hearing it read: what is being read now, who has which
 * voice, the settings and the exports. Its views share no props; each subscribes to the state it
 * needs and answers clicks with events or saved settings. The outermost view shows the voice
 * picker while a voice target is set and the voice dialog is closed, and the reading panel
 * otherwise. A click on the speaker's name sets such a target, and the picker's back button sends
 * the event to leave it.
 */
import { paragraphPlainText } from '#domain/document'
import { pageLabel } from '#domain/layout'
import { isSpoken } from '#domain/table-read'
import { event, saveSetting, scriptSetting, setting, view } from '#page/core'
import { BetaBadge, cn, UiCheckbox, UiIcon, UiKitButton, UiPressable, UiSelect } from '#page/kit'
import { usualPause } from './lines'
import { ExportCard } from './recording/card'
import { ExportsList } from './recording/exports'
import { valueLabel } from './voices/filter'
import { VoicePicker } from './voices/picker'
import { ProviderLine } from './voices/provider'
import { useScriptLanguage } from './voices/use-script-language'

/**
 * The choices on offer. The select compares texts, so each speed is turned into a string there and
 * back into a number when it is saved.
 */
const speeds = [1, 1.1, 1.25, 1.5, 1.75, 2]
/**
 * Milliseconds in one notch of the pause slider, an eighth of a second. Notches 1 to 6 stand for
 * 125 to 750 ms, and the usual pause of 250 sits at notch 2, shown as 2/8 s.
 */
const step = 125

const Section = ({ title, children }: { title: string; children: React.ReactNode }) => (
  <section className="tw:grid tw:gap-2.5">
    <h3 className="tw:text-xs tw:text-muted-foreground">{title}</h3>
    {children}
  </section>
)

/**
 * Speakers' names may come in capitals: 'ANNA' becomes 'Anna'.
 */
const capitalised = (name: string) => name.charAt(0).toUpperCase() + name.slice(1).toLowerCase()

/**
 * Follows the reading by its queue of paragraph ids and the index into it. Before any reading
 * there is no id, and the card invites the listener to press play.
 */
const NowReading = view('table-read/now-reading', (_props, { subscribe, translate }) => {
  const reading = subscribe('table-read')
  const id = reading?.queue[reading.index]
  // Paragraph and analysis are asked for only when there is an id, and either may still be
  // missing, so everything below allows for undefined.
  const paragraph = id === undefined ? undefined : subscribe('paragraph-by-id', id)
  const analysis = id === undefined ? undefined : subscribe('paragraph-analysis', id)
  const isLoading = reading?.status === 'loading'
  const isPlaying = reading?.status === 'playing'
  // Only dialogue has a speaker here. For any other kind, or while the analysis is missing,
  // speaker stays undefined and the narrator's name is shown.
  const { speaker } = paragraph?.kind === 'dialogue' ? (analysis ?? {}) : {}
  // One role can cover several cues, so the speaker is looked for in each role's list. The button
  // that changes the voice sends the role's name if one is found, else the speaker's, and for the
  // narrator no name.
  const role = speaker ? subscribe('voice-roles').find(({ cues }) => cues.includes(speaker)) : undefined
  const name = speaker ? capitalised(speaker) : translate('table-read.narrator', 'Narrator')
  // The page label needs the layout of the whole document as well as the page of this paragraph.
  // Without an analysis the layout isn't asked for, and the label falls back to page 1.
  const layout = analysis && subscribe('analysis')
  // Gives the four buttons around the play button one look; they differ in icon, tooltip and
  // event.
  const skip = (
    icon: 'skip-back' | 'caret-left' | 'caret-right' | 'skip-forward',
    tooltip: string,
    sent: ReturnType<typeof event>,
  ) => <UiKitButton variant="quiet" icon={`phosphor/${icon}`} tooltip={tooltip} event={sent} />
  // The preparing text appears only while loading before the reading has begun. Later loading
  // leaves the current paragraph in view and just spins the main button. That button stops a
  // reading that is playing, and in every other state sends 'resume-table-read'.
  return (
    <div className="tw:rounded-md tw:bg-page tw:p-4 tw:shadow-small">
      {isLoading && !reading.begun ? (
        <div aria-live="polite">
          <b className="tw:font-semibold">{translate('table-read.preparing', 'Preparing Table Read')}</b>
          <p className="tw:text-xs tw:text-muted-foreground">{translate('table-read.loading', 'Loading audios...')}</p>
        </div>
      ) : (
        <div aria-live="polite">
          <UiPressable
            className="tw:font-semibold tw:hover:underline"
            title={translate('table-read.change-voice', 'Choose another voice')}
            event={event('choose-voice-target', { name: role?.name ?? speaker })}
          >
            {name}
          </UiPressable>
          <p className="tw:truncate tw:text-xs tw:text-muted-foreground tw:[font-kerning:none]">
            {paragraph ? (
              <>
                P.{layout ? pageLabel(layout, analysis.page) : 1} -{' '}
                <span className={cn('tw:written', paragraph.kind === 'scene' && 'tw:uppercase')}>
                  {paragraphPlainText(paragraph)}
                </span>
              </>
            ) : (
              translate('table-read.begin', 'Press play, or the button beside a line.')
            )}
          </p>
        </div>
      )}
      <div className="tw:mt-3 tw:flex tw:items-center tw:justify-center tw:gap-2">
        {skip(
          'skip-back',
          translate('table-read.previous-scene', 'Previous scene'),
          event('skip-scene', { previous: true }),
        )}
        {skip(
          'caret-left',
          translate('table-read.previous', 'Previous paragraph'),
          event('play-paragraph', { previous: true }),
        )}
        <UiKitButton
          size="lg"
          className="tw:rounded-full"
          icon={isPlaying ? 'phosphor/stop' : 'phosphor/play'}
          filledIcon
          spinning={isLoading}
          tooltip={isPlaying ? translate('table-read.stop', 'Stop reading') : translate('table-read.play', 'Read')}
          event={isPlaying ? event('stop-table-read', {}) : event('resume-table-read')}
        />
        {skip('caret-right', translate('table-read.next', 'Next paragraph'), event('play-paragraph', { next: true }))}
        {skip('skip-forward', translate('table-read.next-scene', 'Next scene'), event('skip-scene', {}))}
      </div>
    </div>
  )
})

/** Whether everybody has a voice of their own. */
const Voices = view('table-read/voices', (_props, { subscribe, translate }) => {
  // Both numbers come from the same list of roles, so the total and the warning agree.
  const roles = subscribe('voice-roles')
  // With three roles and one lacking a voice, the text is '1 unassigned' in the warning colour. At
  // 0 it gives way to the check mark.
  const missing = roles.filter(({ voiceId }) => !voiceId).length
  return (
    <Section title={translate('table-read.voices', 'Voices')}>
      <div className="tw:grid tw:grid-cols-[1fr_auto] tw:items-center tw:gap-x-2 tw:whitespace-nowrap">
        <span>
          {roles.length === 1
            ? translate('table-read.one-character', '1 character')
            : translate('table-read.characters', '%1 characters', [roles.length])}
        </span>
        <span
          role="status"
          className={cn('tw:row-start-2 tw:text-xs', missing > 0 ? 'tw:text-warn' : 'tw:text-muted-foreground')}
        >
          {missing > 0 ? (
            translate('table-read.unassigned', '%1 unassigned', [missing])
          ) : (
            <span className="tw:flex tw:items-center tw:gap-1">
              <UiIcon icon="phosphor/check" size={12} />
              {translate('table-read.all-assigned', 'All assigned')}
            </span>
          )}
        </span>
        <UiKitButton
          variant="outline"
          size="sm"
          className="tw:row-span-2"
          label={translate('table-read.manage-voices', 'Manage voices')}
          event={event('open-voice-dialog', {})}
        />
      </div>
    </Section>
  )
})

/** Says so before anybody listens. */
const LanguageWarning = view('table-read/language-warning', (_props, context) => {
  const voices = context.subscribe('provider-voices')
  const language = useScriptLanguage(context)
  // Without a list of voices, or with an empty one, nothing can be said about the language, so the
  // warning waits until there are voices to judge by.
  if (!voices?.length || isSpoken(language, voices)) return null
  return (
    <p className="tw:-mt-4 tw:text-xs tw:text-warn">
      {context.translate('table-read.no-language', 'None of these voices speaks the language of this script: %1.', [
        valueLabel('language', language),
      ])}
    </p>
  )
})

/**
 * Each control reads from the script's 'tableRead' settings and writes back one field of them,
 * with no copy kept here. A changed value is shown once the subscription delivers it.
 */
const Settings = view('table-read/settings', (_props, context) => {
  const { subscribe, translate, dispatch } = context
  // The defaults apply to each field that was never saved. Autoplay is stored as its opposite, so
  // that a missing value means on: unticking the box saves true, and ticking it again saves
  // undefined.
  const {
    pauseBetweenParagraphs: pause = usualPause,
    autoplayOff: isOff = false,
    playbackSpeed = 1,
    vocalizedElements = 'all',
  } = subscribe('script-setting', scriptSetting('tableRead')) ?? {}
  // Part of the path under which each setting is saved, so a change holds for this script and not
  // for others.
  const scriptId = subscribe('current-script-id') ?? ''
  const row = 'tw:flex tw:items-center tw:justify-between tw:gap-3'
  return (
    <Section title={translate('table-read.settings', 'Settings')}>
      <UiCheckbox
        checked={!isOff}
        label={translate('table-read.autoplay', 'Autoplay Next Scene')}
        event={saveSetting(setting('scripts', scriptId, 'tableRead', 'autoplayOff'), isOff ? undefined : true)}
      />
      <div className={row}>
        <span id="table-read-speed">{translate('table-read.speed', 'Playback speed:')}</span>
        <UiSelect
          look="bare"
          aria-labelledby="table-read-speed"
          value={String(playbackSpeed)}
          options={speeds.map((speed) => ({ value: String(speed), label: `${speed}x` }))}
          onChange={(speed) =>
            dispatch(saveSetting(setting('scripts', scriptId, 'tableRead', 'playbackSpeed'), Number(speed)))
          }
        />
      </div>
      <div>
        <label htmlFor="table-read-pause" className={row}>
          {translate('table-read.pause', 'Pause between paragraphs')}
          <span className="tw:tabular-nums">{pause / step}/8 s</span>
        </label>
        <input
          id="table-read-pause"
          type="range"
          className="tw:mt-1 tw:w-full tw:accent-mark"
          min={1}
          max={6}
          step={1}
          value={pause / step}
          aria-valuetext={
            pause === 1000
              ? translate('time.second', '%1 second', [1])
              : translate('table-read.seconds', '%1 seconds', [pause / 1000])
          }
          onChange={({ target }) =>
            dispatch(
              saveSetting(
                setting('scripts', scriptId, 'tableRead', 'pauseBetweenParagraphs'),
                Number(target.value) * step,
              ),
            )
          }
        />
      </div>
      <div className={row}>
        <span id="table-read-elements">{translate('table-read.elements', 'Vocalized elements')}</span>
        <UiSelect
          look="bare"
          aria-labelledby="table-read-elements"
          value={vocalizedElements}
          options={[
            { value: 'all', label: translate('table-read.all', 'All elements') },
            { value: 'scene', label: translate('table-read.scenes', 'Scenes, Action and Dialogue') },
            { value: 'dialogue', label: translate('table-read.dialogue', 'Dialogue') },
          ]}
          onChange={(value) =>
            dispatch(saveSetting(setting('scripts', scriptId, 'tableRead', 'vocalizedElements'), value))
          }
        />
      </div>
    </Section>
  )
})

/**
 * The scrolling part under a head. The minmax(0, 1fr) column may become narrower than its content;
 * with a plain 1fr a long truncated paragraph would widen the panel instead of being cut. Likewise
 * min-h-0 lets it shrink within the flex column, so that it scrolls.
 */
const Body =
  'tw:grid tw:min-h-0 tw:grid-cols-[minmax(0,1fr)] tw:content-start tw:gap-6 tw:overflow-y-auto tw:py-4 tw:pr-5 tw:pl-12'
/**
 * Doesn't shrink, so it keeps its height and stays in view while the body below it scrolls.
 */
const Head = ({ children }: { children: React.ReactNode }) => (
  <header className="tw:-mt-3 tw:flex tw:h-(--tool-row) tw:shrink-0 tw:items-center tw:gap-2 tw:px-12">
    {children}
  </header>
)

/**
 * Shown for one voice target at a time. A target without a name is the narrator, matching what the
 * name button sends for a paragraph that has no speaker.
 */
const PickerPanel = view('table-read/picker-panel', (_props, { subscribe, translate }) => (
  <div className="tw:flex tw:h-full tw:flex-col">
    <Head>
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/arrow-left"
        className="tw:-ml-9"
        tooltip={translate('table-read.back', 'Back')}
        event={event('close-voice-picker')}
      />
      <h2 className="tw:truncate">
        {translate('table-read.voice-for', 'Voice for')}{' '}
        <b>{subscribe('voice-target')?.name ?? translate('table-read.narrator', 'Narrator')}</b>
      </h2>
    </Head>
    <div className={cn(Body, 'tw:gap-2 tw:pl-5')}>
      <VoicePicker />
    </div>
  </div>
))

/**
 * Puts the parts in order, with the warning about the language ahead of the play button. Readers
 * who can't edit get neither the export button nor the voices, but they keep the playback and its
 * settings.
 */
const ReadingPanel = view('table-read/reading-panel', (_props, { subscribe, translate }) => {
  // Undefined when there is no script or no list of exports. Both that and 0 leave the heading
  // without a number, while 3 gives 'Exports 3'.
  const count = subscribe('current-script')?.tableReadExports?.length
  const exports = translate('table-read.exports', 'Exports')
  const canEdit = subscribe('can-edit-topic?')
  // While a recording is active the button reads 'Progress' but sends the same event. The exports
  // section is hidden only when a recording runs and there are no exports yet; as soon as there is
  // one, it stays during recordings too.
  const isRecording = subscribe('export-job')?.isActive
  return (
    <div className="tw:flex tw:h-full tw:flex-col">
      <Head>
        <h2 className="tw:font-semibold">{translate('table-read.title', 'Table Read')}</h2>
        <BetaBadge />
        {canEdit && (
          <UiKitButton
            variant="quiet"
            size="sm"
            className="tw:ml-auto"
            label={
              isRecording ? translate('table-read.progress', 'Progress') : translate('table-read.export', 'Export')
            }
            event={event('start-export')}
          />
        )}
      </Head>
      <div className={Body}>
        <ExportCard />
        <ProviderLine />
        <LanguageWarning />
        <NowReading />
        {canEdit && <Voices />}
        <Settings />
        {(count || !isRecording) && (
          <Section title={count ? `${exports} ${count}` : exports}>
            <ExportsList />
          </Section>
        )}
      </div>
    </div>
  )
})

/** Beside the script: who is heard, and how. */
export const TableReadPanel = view('table-read/panel', (_props, { subscribe }) =>
  subscribe('voice-target') && !subscribe('voice-dialog') ? <PickerPanel /> : <ReadingPanel />,
)
