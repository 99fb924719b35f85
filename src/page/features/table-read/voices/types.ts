import type { Id } from '#domain/ids'
import type { Casting, VoiceProvider } from '#domain/table-read'
import type { AppEvent, NoParams } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type { Calls, Voice } from '#protocol'

/** Somebody who speaks in the script, and the voice that they were given. */
export interface VoiceRole {
  name: string
  /** As the cues call them, in lower case. */
  cues: readonly string[]
  id?: Id
  color?: string
  description?: string
  voiceId?: string
  /** Was given a voice that isn't there any more. */
  isLost?: boolean
}

declare module '#page/core' {
  interface UiState {
    voiceLibrary?: readonly Voice[]
    voiceLibraryFailed?: boolean
    /** Open while it is there; `next` is what the writer came from, and goes on to. */
    voiceDialog?: { next?: AppEvent | undefined }
    /** Whose voice the panel lets one choose; without a name the narrator's. */
    voiceTarget?: { name?: string | undefined }
    /** The voice that says a few words just now. */
    voiceSample?: { voiceId: string; loading?: true }
  }
  interface Modals {
    'voice-provider': undefined
  }
  interface Events {
    /** Once, unless somebody wants them `again`. `next` follows when they are there, or won't come. */
    'load-voices': { again?: boolean; next?: AppEvent }
    'voice-library-loaded': { next?: AppEvent } & Answered<Calls['voice-library-request']['answer']>
    'voice-library-failed': { next?: AppEvent } & Refused
    'open-voice-dialog': { next?: AppEvent }
    /** `goesOn`: to what the writer came from. */
    'close-voice-dialog': { goesOn?: boolean }
    'choose-voice-target': { name?: string }
    'close-voice-picker': NoParams
    /** Of a character, or else the narrator; without a voice it is taken away. The reading goes on. */
    'assign-voice': { voiceId?: string; name?: string }
    /** Everybody who speaks and has no voice gets the one that they are heard with. */
    'auto-assign-voices': NoParams
    /** Somebody has another voice now, by whomever. */
    'voices-changed': NoParams
    /** Lets a voice be heard, or stops it. */
    'preview-voice': { voiceId: string }
    'voice-sample-heard': { voiceId: string; state: 'playing' | 'ended' | 'failed' }
    'switch-provider': { provider: VoiceProvider }
  }
  interface Subscriptions {
    /** Whose voices the writer wants to hear in this script. */
    'voice-provider': () => VoiceProvider
    /** The one in use, and those that the server can ask in its place. */
    'voice-providers': () => readonly VoiceProvider[]
    /** The voices of that provider, once they are known. */
    'provider-voices': () => readonly Voice[] | undefined
    'voice-casting': () => Casting | undefined
    /** Whoever says most stands first. */
    'voice-roles': () => readonly VoiceRole[]
    'voice-sample': () => { voiceId: string; loading?: true } | undefined
    /** The dialog or the panel where voices are given. */
    'voice-dialog': () => { next?: AppEvent } | undefined
    'voice-target': () => { name?: string } | undefined
    'voice-library-failed?': () => boolean | undefined
  }
}
