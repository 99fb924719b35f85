import type { Day, Id, Time } from '../terms'
import type { VoiceProvider } from './people'

/** ['contacts', id] */
export interface Contact {
  id: Id
  project: Id
  name: string
  email?: string
  phoneNumber?: string
  description?: string
}

/** ['distributionGroups', id] */
export interface DistributionGroup {
  id: Id
  project: Id
  name: string
  members: { id: Id; name: string; email: string }[]
}

export type DistributionKind = 'script' | 'sides' | 'call-sheet' | 'oneliner' | 'shot-list' | 'storyboard'

/** How the pages of a script look that is sent, and how its changes are told in the second file. */
export interface SentScriptStyle {
  titlePage?: boolean
  sceneNumbers?: boolean
  noHighlights?: boolean
  withAlts?: boolean
  withComments?: boolean
  font?: 'courier_prime' | 'courier_prime_sans' | 'lmm' | 'noto_cjk'
  watermark?: string
  showStars?: boolean
  colorMode?: 'by-revision' | 'by-blue' | 'none'
}

export interface Distribution {
  id: Id
  draftId: Id
  kind: DistributionKind
  title: string
  date?: Day
  /** Of one shooting day: that, and those that it was copied from. */
  dayIds?: readonly Id[]
  boardId?: Id
  /** Boards that go on beside its own, and all whose place they took. */
  otherBoardIds?: readonly Id[]
  /** Papers of days that were gone when this one was sent: it says so to whoever has one. */
  endedIds?: readonly Id[]
  /** Of a day that is still to come: those who go by it, by address. */
  heldBy?: readonly string[]
  /** The version that it shows. */
  snapshotId?: Id
  /** The link with which its sender looks at it. */
  previewId: string
  /** The same for the file in which the changes are marked that were made since a version was sent before. */
  changesId?: string
  subject?: string
  message?: string
  /** These changes in words. */
  changelog?: string
  sender: Id
  createdAt: Time
  sentAt?: Time
}

/** The sender's own link has the e-mail 'Preview'. */
export interface DistributionLink {
  id: string
  email: string
  /** Leads to the file in which the changes are marked. */
  withChanges?: true
  /** The email with it hasn't arrived yet, or never will. */
  mail?: 'waiting' | 'failed'
  downloadedAt?: Time
}

/** ['callSheetTemplates', id] */
export interface CallSheetTemplate {
  id: Id
  scriptId: Id
  title: string
  layoutText: string
  /** The one day that it was made for. */
  dayId?: Id
}

/** Without a service that knows it has only the date. */
export interface Forecast {
  /** Both in degrees Celsius. */
  high?: number
  low?: number
  conditions?: string
  conditionCode?: string
  date: Day
}

export interface Place {
  placeId: string
  lat?: number
  lng?: number
  timeZone?: string
}

export interface Voice {
  voiceId: string
  provider: VoiceProvider
  name: string
  description?: string
  /** In lower case. */
  labels: Record<string, string>
  previewUrl?: string
}

/** How far the recording of a whole script is. */
export interface ExportStatus {
  draft: Id
  script: Id
  /** Grows over all jobs of a draft. */
  counter: number
  token?: string
  state: 'queued' | 'generating' | 'creating-mp3' | 'ready' | 'failed'
  progress: number
  totalLines: number
  readyLines: number
  reusedLines: number
  exportId?: string
  reason?: 'stopped' | 'fault'
  message?: string
}
