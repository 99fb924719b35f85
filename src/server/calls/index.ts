import type { QueryName } from '#protocol'
import type { CallableName, Unheard } from '../call'
import { accountCalls, accountQueries } from './accounts'
import { apiKeyCalls, apiKeyQueries } from './api-keys'
import { assignmentCalls, assignmentQueries } from './assignments'
import { assistantCalls, assistantQueries } from './assistant'
import { assistantRunCalls } from './assistant-runs'
import { callSheetCalls, callSheetQueries } from './call-sheets'
import { commentCalls, commentQueries } from './comments'
import { contactCalls, contactQueries } from './contacts'
import { copyCalls } from './copies'
import { deletionCalls } from './deletion'
import { deskQueries } from './desk'
import { distributionCalls, distributionQueries } from './distributions'
import { draftCalls, draftQueries } from './drafts'
import { folderCalls } from './folders'
import { goalCalls, goalQueries } from './goals'
import { helpQueries } from './help'
import { historyCalls, historyQueries } from './history'
import { importCalls } from './imports'
import { mailCalls } from './mail-confirmations'
import { mergeCalls } from './merging'
import { notificationCalls, notificationQueries } from './notifications'
import { pictureCalls } from './pictures'
import { productionCalls } from './production-settings'
import { projectCalls, projectQueries } from './projects'
import { providerCalls, providerQueries } from './providers'
import { publishingCalls, publishingQueries } from './publishing'
import { recoveryCalls, recoveryQueries } from './recoveries'
import { reportQueries } from './reports'
import { resourceCalls } from './resources'
import { reviewCalls, reviewQueries } from './reviews'
import { scheduleCalls } from './schedule'
import { scriptCalls, scriptQueries } from './scripts'
import { securityCalls } from './security'
import { serviceCalls } from './service'
import { sharingCalls, sharingQueries } from './sharing'
import { snapshotCalls, snapshotQueries } from './snapshots'
import { statusCalls } from './statuses'
import { syncCalls, syncQueries } from './sync'
import { tableReadCalls } from './table-read'
import { teamCalls, teamQueries } from './teams'
import { templateCalls, templateQueries } from './templates'
import { twoFactorCalls } from './two-factor'

export const calls = [
  ...assignmentCalls,
  ...accountCalls,
  ...apiKeyCalls,
  ...assistantCalls,
  ...assistantRunCalls,
  ...callSheetCalls,
  ...commentCalls,
  ...contactCalls,
  ...copyCalls,
  ...deletionCalls,
  ...distributionCalls,
  ...draftCalls,
  ...folderCalls,
  ...goalCalls,
  ...importCalls,
  ...mailCalls,
  ...mergeCalls,
  ...notificationCalls,
  ...pictureCalls,
  ...projectCalls,
  ...productionCalls,
  ...providerCalls,
  ...publishingCalls,
  ...recoveryCalls,
  ...resourceCalls,
  ...reviewCalls,
  ...scheduleCalls,
  ...scriptCalls,
  ...securityCalls,
  ...serviceCalls,
  ...sharingCalls,
  ...historyCalls,
  ...snapshotCalls,
  ...statusCalls,
  ...syncCalls,
  ...tableReadCalls,
  ...teamCalls,
  ...templateCalls,
  ...twoFactorCalls,
]

export const queries = [
  ...accountQueries,
  ...apiKeyQueries,
  ...assignmentQueries,
  ...assistantQueries,
  ...callSheetQueries,
  ...commentQueries,
  ...contactQueries,
  ...deskQueries,
  ...distributionQueries,
  ...draftQueries,
  ...notificationQueries,
  ...projectQueries,
  ...providerQueries,
  ...publishingQueries,
  ...recoveryQueries,
  ...reportQueries,
  ...reviewQueries,
  ...scriptQueries,
  ...sharingQueries,
  ...goalQueries,
  ...helpQueries,
  ...historyQueries,
  ...snapshotQueries,
  ...syncQueries,
  ...teamQueries,
  ...templateQueries,
]

type Unanswered =
  Exclude<CallableName, (typeof calls)[number]['name']> | Exclude<QueryName, (typeof queries)[number]['name']>
/** What pages can ask for has an answer here; the compiler names what has none. */
export const unanswered: Record<Unanswered, never> = {}
/** Each field that a call has in the protocol is checked here; the compiler names the calls that leave one out. */
export const unheard: Unheard<(typeof calls)[number]> = {}
