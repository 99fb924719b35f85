import type { Day, Id } from '#domain/ids'
import type { PaperChoice } from '#domain/reports/papers'
import type { NoParams } from '#page/core'
import type { ContactChoice } from '#page/kit'
import type {
  Calls,
  Distribution,
  DistributionKind,
  DistributionLink,
  ScriptSettings,
  SentScriptStyle,
} from '#protocol'
import type { VersionPlace } from '../../features/history'

/** What is to be sent, before it was written. */
export interface Paper {
  kind: DistributionKind
  title: string
  date?: Day
  dayIds?: readonly Id[]
  boardId?: Id
  otherBoardIds?: readonly Id[]
  report?: PaperChoice
}

/** What somebody has written for a paper and not sent yet. */
export interface UnsentMail {
  subject?: string
  message?: string
  changelog?: string
  chosen?: readonly ContactChoice[]
}

export type DistributionSettings = NonNullable<ScriptSettings['distribution']>

declare module '#page/core' {
  interface UiState {
    distribution?: {
      /** The one that is looked at; the newest, unless somebody chose. */
      openId?: Id
      /** The recipients that were chosen in this window. */
      groupId?: Id
      /** Waits until the version that it belongs to is filed. */
      paper?: Paper
    }
  }
  interface Modals {
    distribution: undefined
  }
  interface Environment {
    /** By the distributions that they belong to. Absent: those of the last visit. */
    unsentMail?: Readonly<Record<Id, UnsentMail>>
  }
  interface Events {
    /** What was sent from this script or schedule, and to whom. */
    'open-distributions': { distributionId?: Id }
    'select-distribution': { distributionId: Id }
    'look-for-papers-without-day': NoParams
    'tell-of-papers-without-day': NoParams
    'reload-distributions': NoParams
    /** Of the open script. */
    'create-distribution': NoParams
    'distribute-paper': { paper: Paper }
    'write-distribution': VersionPlace
    'distribution-written': { response?: { distributionId: Id } }
    'write-mail': { distributionId: Id; changes: UnsentMail }
    'send-distribution': Calls['send-distribution']['params']
    'send-distribution-again': Calls['send-distribution-again']['params']
    'distribution-sent': { distributionId: Id }
    /** One that was never sent. */
    'delete-distribution': { distributionId: Id }
    /** What the dialog of all papers shows. */
    'schedule-export-distribute': NoParams
    /** The installed program goes on from the same paper. */
    'schedule-export-open-in-app': { boardId: Id; paper: string }
    'enable-distribution': NoParams
    'update-distribution-pdf-settings': { changes: SentScriptStyle }
    'select-distribution-group': { groupId: Id | undefined }
    /** A new one, which is open then. */
    'create-distribution-group': { projectId: Id; name: string }
    'change-distribution-groups': {
      request: { [N in GroupCall]: readonly [N, Calls[N]['params']] }[GroupCall]
    }
  }
  interface Subscriptions {
    'draft-distributions': (draftId: Id) => { distributions: readonly Distribution[] } | undefined
    'distribution-links': (distributionId: Id) => { links: readonly DistributionLink[] } | undefined
    /** People go by them, and don't know that their days are gone. */
    'papers-without-day': () => readonly Distribution[]
    'open-distribution-id': () => Id | undefined
    'own-group-id': () => Id | undefined
    'unsent-mail': (distributionId: Id) => UnsentMail | undefined
    /** Of the open script. */
    'distribution-settings': () => DistributionSettings | undefined
  }
}

type GroupCall =
  | 'create-distribution-group'
  | 'rename-distribution-group'
  | 'add-group-member'
  | 'remove-group-member'
  | 'delete-distribution-group'
