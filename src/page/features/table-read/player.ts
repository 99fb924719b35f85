import type { Id } from '#domain/ids'
import { type EffectPerformer, event, type System } from '#page/core'

/** So many lines stay at hand for whoever goes back. */
const mostClips = 1000

const clips = new Map<Id, string>()
let player: HTMLAudioElement | undefined

async function load({ dispatch }: System, audioId: Id, url: string): Promise<void> {
  try {
    if (!clips.has(audioId)) {
      const response = await fetch(url, { credentials: 'include' })
      if (!response.ok) throw new Error(`status ${response.status}`)
      clips.set(audioId, URL.createObjectURL(await response.blob()))
      const [oldest] = clips.keys()
      if (clips.size > mostClips && oldest) {
        URL.revokeObjectURL(clips.get(oldest)!)
        clips.delete(oldest)
      }
    }
    dispatch(event('clip-loaded', { audioId }))
  } catch {
    dispatch(event('clip-failed', { audioId }))
  }
}

function silence(): void {
  if (!player) return
  player.onended = null
  player.onerror = null
  player.pause()
}

interface Hooks {
  rate?: number
  started?: () => void
  ended: () => void
  failed: () => void
}

function sound(url: string, { rate = 1, started, ended, failed }: Hooks): void {
  silence()
  // Always the same one: Safari lets only that go on by itself which a press has started.
  player ??= new Audio()
  player.onended = ended
  player.onerror = failed
  player.src = url
  player.playbackRate = rate
  player.play().then(started, (error: unknown) => {
    // Whoever goes on to the next line interrupts this one.
    if (!(error instanceof DOMException && error.name === 'AbortError')) failed()
  })
}

/** Whoever works in a panel keeps the keyboard there; elsewhere the caret goes along, so that a fault is mended where it was heard. */
const caretIsFree = () => !document.activeElement?.closest('aside, dialog, [role=menu], [role=dialog]')

export const audioPlayer: EffectPerformer<'audioPlayer'> = (system, [command, params]) => {
  if (command === 'load') void load(system, params.audioId, params.url)
  else if (command === 'stop') silence()
  else if (command === 'sample') {
    const { voiceId, url } = params
    const tell = (state: 'playing' | 'ended' | 'failed') => () =>
      system.dispatch(event('voice-sample-heard', { voiceId, state }))
    sound(url, { started: tell('playing'), ended: tell('ended'), failed: tell('failed') })
  } else {
    const { audioId, rate, paragraphId, keepsCaret } = params
    sound(clips.get(audioId) ?? '', {
      rate,
      ended: () => system.dispatch(event('clip-ended', { audioId })),
      failed: () => system.dispatch(event('clip-failed', { audioId })),
    })
    if (!keepsCaret && caretIsFree())
      system.dispatch(event('focus-paragraph', { paragraphId, offset: 0, scroll: false }))
    system.dispatch(event('scroll-to-paragraph', { paragraphId, block: 'nearest', smooth: true }))
  }
}
