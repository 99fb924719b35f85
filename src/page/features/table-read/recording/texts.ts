/*
 * Turns the state of an export job into what the writer reads: a title, two notes and the place of
 * the three steps. Several states share a step, so the steps are derived from the state through a
 * table and not stored.
 */
import type { Translate } from '#page/core'
import type { ExportJob } from './types'

/** How the job is called as a whole. */
export function titleOf({ state, reason }: ExportJob, translate: Translate): string {
  if (state === 'preparing') return translate('recording.preparing', 'Preparing your script')
  if (state === 'reviewing') return translate('recording.reviewing', 'Review character voices')
  if (state === 'submitting') return translate('recording.submitting', 'Starting your export')
  if (state === 'queued') return translate('recording.queued', 'Waiting to start')
  if (state === 'generating') return translate('recording.generating', 'Generating voices')
  if (state === 'creating-mp3') return translate('recording.joining', 'Creating your MP3')
  if (state === 'ready') return translate('recording.ready', 'Your table read is ready')
  // What is left here is the failed state, and the reason tells a stopped export from one that
  // broke off.
  return reason === 'stopped'
    ? translate('recording.stopped', 'Export stopped')
    : translate('recording.failed', 'Export couldn’t finish')
}

export const offlineText = (translate: Translate) =>
  translate('recording.offline', 'Connection lost. Progress will refresh when you reconnect.')
export const keepOpenText = (translate: Translate) =>
  translate('recording.keep-open', 'Keep this script open until the export starts.')

export type StepName = 'prepare' | 'voices' | 'mp3'

/**
 * Ready and failed have no entry, since neither belongs to a step under way.
 */
const stepOf: Readonly<Partial<Record<ExportJob['state'], StepName>>> = {
  preparing: 'prepare',
  reviewing: 'prepare',
  submitting: 'prepare',
  queued: 'voices',
  generating: 'voices',
  'creating-mp3': 'mp3',
}
export const steps: readonly StepName[] = ['prepare', 'voices', 'mp3']

/** Where a step is: done, under way or still to come. */
export function placeOf(step: StepName, { state }: ExportJob): 'done' | 'current' | 'next' {
  const current = stepOf[state]
  if (current === step) return 'current'
  // While generating, voices is current at index 1, so prepare at 0 is done and mp3 at 2 is next.
  // For a state without an entry the answer is next for any step.
  return current && steps.indexOf(step) < steps.indexOf(current) ? 'done' : 'next'
}
