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

function play({ dispatch }: System, audioId: Id, rate: number): void {
  silence()
  // Always the same one: some browsers let only that go on by itself which a press has started.
  player ??= new Audio()
  const failed = () => dispatch(event('clip-failed', { audioId }))
  player.onended = () => dispatch(event('clip-ended', { audioId }))
  player.onerror = failed
  player.src = clips.get(audioId) ?? ''
  player.playbackRate = rate
  player.play().catch((error: unknown) => {
    // Whoever goes on to the next line interrupts this one.
    if (!(error instanceof DOMException && error.name === 'AbortError')) failed()
  })
}

/** Whoever works in a panel keeps the keyboard there; elsewhere the caret goes along, so that a fault is mended where it was heard. */
const caretIsFree = () => !document.activeElement?.closest('aside, dialog, [role=menu], [role=dialog]')

export const audioPlayer: EffectPerformer<'audioPlayer'> = (system, [command, params]) => {
  if (command === 'load') void load(system, params.audioId, params.url)
  else if (command === 'stop') silence()
  else {
    const { audioId, rate, paragraphId, keepsCaret } = params
    play(system, audioId, rate)
    if (!keepsCaret && caretIsFree())
      system.dispatch(event('focus-paragraph', { paragraphId, offset: 0, scroll: false }))
    system.dispatch(event('scroll-to-paragraph', { paragraphId, block: 'nearest', smooth: true }))
  }
}
