import type { Achievement } from '#domain/writing-month'
import type { Day, Id, Time } from '../terms'

export type Feature =
  | 'breakdown-mode'
  | 'translation-mode'
  | 'ai-tasks'
  | 'project-duplication'
  | 'audit-log'
  | 'export-settings'
  | 'project-api'
  | 'novel-elements'
  | 'interface-language'

export interface AccountTeam {
  teamId: Id
  name: string
  admin: boolean
  classroom?: true
  group?: true
  hidden?: true
  closed?: true
}

/** ['currentAccount']; only the account itself gets it. */
export interface Account {
  id: Id
  createdAt: Time
  name?: string
  email: string
  pendingEmail?: string
  /** File name of the profile picture. */
  image?: string
  language: 'en' | 'fr'
  /** A name and a way to sign in are there. */
  complete: boolean
  /** The address is the account's own; until then it gets nothing that was sent there. */
  confirmed: boolean
  onboarded: boolean
  welcomeFinished?: boolean
  guest?: true
  educational?: true
  teacher?: true
  staff?: true
  siteAdmin?: true
  developer?: true
  hasPassword: boolean
  twoFactor: boolean
  ownerTeam?: { teamId: Id; teamName: string; organizationName?: string; classroom?: boolean }
  teams: AccountTeam[]
  teamAdmin?: true
  organizationAdmin?: true
  features: Set<Feature>
  userSettings: UserSettings
}

/** ['accounts', id]; the e-mail only for people who share a work. */
export interface PublicAccount {
  id: Id
  name?: string
  email?: string
  image?: string
}

export type SignInProvider = 'google' | 'apple'

/** ['deskData'].signIn: how this session came about and what it may do. */
export interface SignIn {
  expiresAt: Time
  twoFactor: boolean
  methods: ('password' | SignInProvider)[]
  hasPassword: boolean
  google: boolean
  apple: boolean
  /** Until then the sensitive settings are open. */
  unlockedUntil?: Time
}

/** ['sessions'].list: the account's other sessions. */
export interface Session {
  id: Id
  signedInAt: Time
  lastActiveAt: Time
}

export const newsletterKinds = ['newsletter', 'product-news', 'writing-prompts'] as const
/** Everything that the server sends without being asked each time. */
export const mailKinds = ['progress-reports', 'writing-reminders', ...newsletterKinds] as const

/** Nobody gets them without having asked. Who chooses days for reminders has. */
export const isAskedFor = (kind: string): boolean => kind !== 'writing-reminders'

/** ['emailPreferences']: 'progress-reports', 'writing-reminders' and the newsletters. */
export interface EmailPreferences {
  kinds: Record<string, boolean>
}

export type VoiceProvider = 'murf' | 'eleven-labs'

export interface NotificationLevels {
  level?: 'all' | 'mentions-and-replies' | 'custom' | 'none'
  disabledKinds?: Set<string>
}

/** What a colour says of a change: who made it, in which revision, or what happened. `none`: no marks at all. */
export type MarkColoring = 'by-author' | 'by-revision' | 'by-type' | 'by-blue' | 'none'

export interface DraftUserSettings {
  viewState?: { topParagraph?: Id; caretParagraph?: Id; boardViewOpen?: boolean; scheduleBoard?: Id }
  /** The view that was open last, unless it is the script's own. */
  openView?: string
  navigationFocus?: Id
  clean?: boolean
  /** How this writer sees the changes that are marked in it, and those of its older versions. */
  changeMarks?: {
    colorMode?: MarkColoring
    versionColorMode?: MarkColoring
    hideStars?: boolean
    /** What was deleted since stays on the sheet, struck out. */
    showDeletions?: boolean
  }
}

export interface ScriptUserSettings {
  /** That its words are checked in. */
  language?: string
  productionMode?: string
  scriptFlow?: Record<string, string>
  /** Key → element kind; a key without a kind chooses nothing. */
  numberShortcuts?: Record<string, string>
  letterShortcuts?: Record<string, string>
  hiddenCompletions?: Set<string>
  highlightedCharacters?: ReadonlySet<string>
  tableRead?: {
    provider?: VoiceProvider
    vocalizedElements?: 'all' | 'scene' | 'dialogue'
    autoplayOff?: boolean
    playbackSpeed?: number
    pauseBetweenParagraphs?: number
    lookaheadOff?: boolean
  }
}

/** One tree, saved by path; the last write wins. Everything in it may be absent. */
export interface UserSettings {
  display?: {
    theme?: 'day' | 'night' | 'system'
    zoom?: number
    font?: string
    condensedHeaders?: boolean
    smartZoom?: boolean
  }
  editor?: {
    palettePopup?: boolean
    elementMenuHidden?: boolean
    autoCapitalizeDisabled?: boolean
    smartQuotes?: boolean
  }
  /** `words` are those that the writer has taught. */
  spellcheck?: { disabled?: boolean; language?: string; words?: readonly string[] }
  wordCount?: boolean
  unassignedSceneNumbers?: boolean
  /** Scenes have their project's colours in the contents. */
  sluglineColors?: boolean
  timeZone?: string
  /** Element kind → next kind, for all scripts. */
  scriptFlow?: Record<string, string>
  leftSidebar?: { unpinned?: boolean }
  rightSidebar?: { unpinned?: boolean }
  /** By copy: colours and deletions shown, view, sort order. */
  merge?: Record<Id, object>
  comments?: { sort?: 'last-reply' | 'date' | 'page'; excludeDeletedText?: boolean }
  drafts?: Record<Id, DraftUserSettings>
  scripts?: Record<Id, ScriptUserSettings>
  /** Pixels: columns of the schedule's tables, and the panel of strips without a day. */
  schedule?: { sizes?: Record<string, number> }
  tableRead?: { provider?: VoiceProvider }
  aiTools?: boolean
  tableReads?: boolean
  imageGeneration?: boolean
  pinnedScripts?: Set<Id>
  pinnedProjectIds?: Set<Id>
  pinnedTeamIds?: Set<Id>
  lastEditedDraft?: Id
  notifications?: {
    muteLength?: 'indefinite' | 'until-app-closed' | 'one-hour'
    muteUntil?: Time
    levels?: NotificationLevels
    drafts?: Record<Id, NotificationLevels>
    scripts?: Record<Id, NotificationLevels>
    projects?: Record<Id, NotificationLevels>
  }
  goals?: {
    writingSchedule?: Record<string, boolean>
    sprintLength?: number
    nagOff?: boolean
    /** The script whose words count in the writing month. */
    monthScriptId?: Id
    cardHidden?: boolean
  }
  focusMode?: boolean
  /** Both are set by the server and cleared by the page. */
  scriptsArchivedNotice?: boolean
  scriptsArchivedBanner?: boolean
  releaseNotesLastSeen?: Time
  releaseNotesHidden?: boolean
  reviewTermsSeen?: boolean
  dismissed?: Set<string>
  skills?: Record<string, boolean>
  usedClients?: Set<string>
  welcome?: { answers?: object; setupDone?: boolean }
}

/** The systems that there is a program for. */
export type InstallerKind = 'win' | 'mac' | 'mac-arm64' | 'linux'

/** Answers one question. */
export interface HelpArticle {
  title: string
  url: string
  icon?: string
  /** Other words that people may look for. */
  searchText: string
  /** Paragraphs, with **what stands on the screen** and *what one types*. */
  text: string
}

/** A month in which somebody writes a whole text, and the days on which they wrote at all. */
export interface WritingMonth {
  /** What this server calls it. */
  name: string
  /** The script whose words count. */
  scriptId?: Id
  /** Words that it is to have in the end. */
  goal: number
  /** How many it has. */
  total: number
  /** How many it had at the end of each day of this month on which its writer was at it, and how many they wrote. */
  days: Record<Day, { total: number; words: number }>
  streaks: { date: Day; streak: number; written?: true }[]
  /** In the order in which people reach them; with a code where this server has a sweepstakes. */
  achievements: { id: Achievement; reached: boolean; code?: string }[]
  /** The page that takes these codes. */
  entryUrl?: string
}

/** What the pictures and recordings of an account take, in bytes. */
export interface UploadRoomUse {
  used: number
  room: number
  works: { draftId: Id; title: string; pictures: number; recordings: number }[]
}
