import { setTimeout as after } from 'node:timers/promises'
import { idMadeOf } from '#domain/ids'
import { type Clip, type VoiceProvider, voiceFields } from '#domain/table-read'
import type { Id, Voice } from '#protocol'
import { builtInVoices } from '../adapters/built-in-voices'
import { elevenLabs } from '../adapters/eleven-labs'
import { installedVoices } from '../adapters/espeak'
import { murf } from '../adapters/murf'
import { type Speech, SpeechFault } from '../adapters/speech'
import type { SpeechSettings } from '../adapters/speech-settings'
import { sampleIn } from '../adapters/voice-samples'
import { Refusal } from '../refusal'
import type { DraftRow, ScriptRow } from '../store/rows'
import type { DraftLogs } from '../sync/draft-logs'
import type { Workers } from '../workers/workers'
import type { Clips } from './clips'

/** A provider's list changes seldom. */
const voicesStay = 10 * 60_000
/** Until something that failed is tried once more. */
const pause = 1000

/** Those that need no network stand in for a provider of which this server has no key. */
const builtIn = (provider: VoiceProvider, workers: Workers): Speech => ({
  voices: async () => [...builtInVoices, ...(await installedVoices())].map((voice) => ({ ...voice, provider })),
  speak: (asker, parts) => workers.run(asker, 'speak', parts),
})

/** Stands in the place of a script. */
const samples = idMadeOf('samples of voices')

/** A draft, and whose voices it is heard in. */
export interface Heard {
  draft: DraftRow
  script: ScriptRow
  provider: VoiceProvider
}

/** Lets lines be heard. A clip is made once and kept. */
export class Voices {
  private readonly speeches: Readonly<Record<VoiceProvider, Speech>>
  private readonly lists = new Map<VoiceProvider, { voices: Promise<readonly Voice[]>; since: number }>()
  private readonly making = new Map<Id, Promise<boolean>>()

  constructor(
    private readonly clips: Clips,
    private readonly workers: Workers,
    private readonly settings: SpeechSettings,
  ) {
    this.speeches = {
      'eleven-labs': settings['eleven-labs'] ? elevenLabs(settings['eleven-labs']) : builtIn('eleven-labs', workers),
      murf: settings.murf ? murf(settings.murf) : builtIn('murf', workers),
    }
  }

  /** All voices of a provider, the usual narrator's first. */
  async of(provider: VoiceProvider): Promise<readonly Voice[]> {
    const known = this.lists.get(provider)
    if (known && Date.now() - known.since < voicesStay) return known.voices
    const voices = this.speeches[provider].voices().then((found) => {
      if (found.length === 0) throw new SpeechFault('The provider has no voices for this server.')
      return found
    })
    this.lists.set(provider, { voices, since: Date.now() })
    voices.catch(() => this.lists.delete(provider))
    return voices
  }

  /** What is to be heard of these paragraphs. Those that say nothing are left out. */
  async clipsOf(
    asker: string,
    drafts: DraftLogs,
    { draft, script, provider }: Heard,
    paragraphIds: readonly Id[],
  ): Promise<Clip[]> {
    const narrator = script.info.settings.tableRead?.[voiceFields[provider].narrator]
    const voices = await this.of(provider)
    const version = drafts.stored(draft.id)
    return this.workers.run(asker, 'clips', { version, paragraphIds, casting: { provider, voices, narrator } })
  }

  /** Sees that a clip is there. False: these voices have no sound for its letters. What fails is tried once more. */
  make(asker: string, provider: VoiceProvider, scriptId: Id, clip: Clip): Promise<boolean> {
    const { audioId, parts } = clip
    if (this.clips.find(scriptId, audioId)) return Promise.resolve(true)
    const known = this.making.get(audioId)
    if (known) return known
    const speak = () => this.speeches[provider].speak(asker, parts)
    const made = speak()
      .catch((error: unknown) => {
        if (error instanceof Refusal || (error instanceof SpeechFault && !error.concernsAll)) throw error
        return after(pause).then(speak)
      })
      .then(async (bytes) => {
        if (bytes) await this.clips.keep(scriptId, audioId, bytes)
        return bytes !== undefined
      })
      .finally(() => this.making.delete(audioId))
    this.making.set(audioId, made)
    return made
  }

  /** What a voice sounds like. */
  async sample(asker: string, provider: VoiceProvider, voiceId: string): Promise<string | undefined> {
    const voice = (await this.of(provider)).find((each) => each.voiceId === voiceId)
    if (!voice) return undefined
    const text = sampleIn(voice.labels['language'])
    const clip = { paragraphId: samples, audioId: idMadeOf('sample', voiceId, text), parts: [{ voiceId, text }] }
    return (await this.make(asker, provider, samples, clip)) ? this.clips.find(samples, clip.audioId) : undefined
  }

  /** The first word of the built-in voices takes longest, so they say one before anybody listens. */
  wake(asker: string): void {
    const [narrator] = builtInVoices
    if (this.settings['eleven-labs'] && this.settings.murf) return
    this.workers.run(asker, 'speak', [{ text: 'Yes.', voiceId: narrator!.voiceId }]).catch(() => undefined)
  }
}
