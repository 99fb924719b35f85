import { useState } from 'react'
import { paragraphPlainText } from '#domain/document'
import { event, type ViewContext, view } from '#page/core'
import { BetaBadge, UiCheckbox, UiKitButton, UiSelect } from '#page/kit'

const speeds = [1, 1.1, 1.25, 1.5, 1.75, 2]
const step = 125
const usualPause = 250

/** One of the writer's own settings for the reading of this script. */
const settingOf = ({ subscribe }: ViewContext, name: string) => subscribe('script-setting', ['tableRead', name])
const keep = ({ subscribe }: ViewContext, name: string, value: unknown) =>
  event('set-user-setting', { path: ['scripts', subscribe('current-script-id') ?? '', 'tableRead', name], value })

const Section = ({ title, children }: { title: string; children: React.ReactNode }) => (
  <section className="tw:grid tw:gap-2.5">
    <h3 className="tw:text-xs tw:text-muted-foreground">{title}</h3>
    {children}
  </section>
)

const capitalised = (name: string) => name.charAt(0).toUpperCase() + name.slice(1).toLowerCase()

const NowReading = view('table-read/now-reading', (_props, { subscribe, translate }) => {
  const reading = subscribe('table-read')
  const id = reading?.queue[reading.index]
  const paragraph = id === undefined ? undefined : subscribe('paragraph-by-id', id)
  const analysis = id === undefined ? undefined : subscribe('paragraph-analysis', id)
  const isLoading = reading?.status === 'loading'
  const isPlaying = reading?.status === 'playing'
  const speaker = paragraph?.kind === 'dialogue' && analysis?.speaker
  const skip = (
    icon: 'skip-back' | 'caret-left' | 'caret-right' | 'skip-forward',
    tooltip: string,
    sent: ReturnType<typeof event>,
  ) => <UiKitButton variant="quiet" icon={`phosphor/${icon}`} tooltip={tooltip} event={sent} />
  return (
    <div className="tw:rounded-md tw:bg-page tw:p-4 tw:shadow-sm">
      <b className="tw:font-medium" aria-live="polite">
        {isLoading && !reading.begun
          ? translate('table-read.preparing', 'Preparing Table Read')
          : speaker
            ? capitalised(speaker)
            : translate('table-read.narrator', 'Narrator')}
      </b>
      <p className="tw:truncate tw:written tw:text-xs tw:text-muted-foreground">
        {paragraph
          ? paragraphPlainText(paragraph)
          : translate('table-read.begin', 'Press play, or the button beside a line.')}
      </p>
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

/** Everybody has a voice; each can get another one, which all who work on the script then hear. */
const VoiceList = view('table-read/voice-list', (_props, { subscribe, dispatch, translate }) => {
  const { narrator, characters } = subscribe('table-read-cast') ?? {}
  const options = (subscribe('voice-library') ?? []).map(({ voiceId, name, labels }) => ({
    value: voiceId,
    label: name,
    description: Object.values(labels).join(', '),
  }))
  const row = (label: string, voiceId: string | undefined, name?: string) => (
    <li key={name ?? ''} className="tw:flex tw:items-center tw:gap-1">
      <span className="tw:flex-1 tw:truncate">{label}</span>
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/play"
        tooltip={translate('table-read.hear', 'Hear %1', [label])}
        event={event('hear-voice', { name })}
      />
      <UiSelect
        aria-label={translate('table-read.voice-for', 'Voice for %1', [label])}
        value={voiceId}
        options={options}
        disabled={!subscribe('can-edit-topic?')}
        onChange={(next) => next && dispatch(event('assign-voice', { voiceId: next, name }))}
      />
    </li>
  )
  return (
    <ul className="tw:grid tw:gap-2">
      {row(translate('table-read.narrator', 'Narrator'), narrator)}
      {[...(characters ?? [])].map(([name, voiceId]) => row(capitalised(name), voiceId, name))}
    </ul>
  )
})

const Voices = view('table-read/voices', (_props, { translate }) => {
  const [isOpen, setOpen] = useState(false)
  return (
    <Section title={translate('table-read.voices', 'Voices')}>
      <UiKitButton
        variant="outline"
        className="tw:justify-self-start"
        label={translate('table-read.manage-voices', 'Manage voices')}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      />
      {isOpen && <VoiceList />}
    </Section>
  )
})

const Settings = view('table-read/settings', (_props, context) => {
  const { translate, dispatch } = context
  const pause = Number(settingOf(context, 'pauseBetweenParagraphs') ?? usualPause)
  const isOff = settingOf(context, 'autoplayOff') === true
  const row = 'tw:flex tw:items-center tw:justify-between tw:gap-3'
  return (
    <Section title={translate('table-read.settings', 'Settings')}>
      <UiCheckbox
        checked={!isOff}
        label={translate('table-read.autoplay', 'Autoplay Next Scene')}
        event={keep(context, 'autoplayOff', isOff ? undefined : true)}
      />
      <div className={row}>
        <span id="table-read-speed">{translate('table-read.speed', 'Playback speed:')}</span>
        <UiSelect
          aria-labelledby="table-read-speed"
          value={String(settingOf(context, 'playbackSpeed') ?? 1)}
          options={speeds.map((speed) => ({ value: String(speed), label: `${speed}x` }))}
          onChange={(speed) => dispatch(keep(context, 'playbackSpeed', Number(speed)))}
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
          aria-valuetext={translate('table-read.seconds', '%1 seconds', [pause / 1000])}
          onChange={({ target }) => dispatch(keep(context, 'pauseBetweenParagraphs', Number(target.value) * step))}
        />
      </div>
      <div className={row}>
        <span id="table-read-elements">{translate('table-read.elements', 'Vocalized elements')}</span>
        <UiSelect
          aria-labelledby="table-read-elements"
          value={String(settingOf(context, 'vocalizedElements') ?? 'all')}
          options={[
            { value: 'all', label: translate('table-read.all', 'All elements') },
            { value: 'scene', label: translate('table-read.scenes', 'Scenes, Action and Dialogue') },
            { value: 'dialogue', label: translate('table-read.dialogue', 'Dialogue') },
          ]}
          onChange={(value) => dispatch(keep(context, 'vocalizedElements', value))}
        />
      </div>
    </Section>
  )
})

/** Beside the script: who is heard, and how. */
export const TableReadPanel = view('table-read/panel', (_props, { subscribe, translate }) => (
  <div className="tw:flex tw:h-full tw:flex-col">
    <header className="tw:-mt-3 tw:flex tw:h-(--tool-row) tw:shrink-0 tw:items-center tw:gap-2 tw:pr-12 tw:pl-4">
      <h2 className="tw:font-semibold">{translate('table-read.title', 'Table Read')}</h2>
      <BetaBadge />
    </header>
    <div className="tw:grid tw:min-h-0 tw:grid-cols-[minmax(0,1fr)] tw:content-start tw:gap-6 tw:overflow-y-auto tw:p-4">
      <p>
        <span className="tw:text-muted-foreground">{translate('table-read.provider', 'Provider')}</span>{' '}
        {translate('table-read.built-in', 'Built-in voices')}
        {!subscribe('spelling-language').startsWith('en') && (
          <span className="tw:mt-1 tw:block tw:text-xs tw:text-warn">
            {translate('table-read.english-only', 'They speak English, and this script is in another language.')}
          </span>
        )}
      </p>
      <NowReading />
      <Voices />
      <Settings />
    </div>
  </div>
))
