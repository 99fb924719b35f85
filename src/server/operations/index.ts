/*
 * Gathers the operations and queries of the neighbouring modules into two flat lists. Nothing is
 * registered or run here: an operation or query that a module exports gets into these lists only
 * by being spread into them.
 */
import { accountOperations, accountQueries } from './accounts'
import { apiKeyOperations, apiKeyQueries } from './api-keys'
import { copyOperations } from './copies'
import { deletionOperations } from './deletion'
import { deskQueries } from './desk'
import { draftOperations, draftQueries } from './drafts'
import { folderOperations } from './folders'
import { historyOperations, historyQueries } from './history'
import { importOperations } from './imports'
import { mailOperations } from './mail-confirmations'
import { pictureOperations } from './pictures'
import { projectOperations, projectQueries } from './projects'
import { providerOperations, providerQueries } from './providers'
import { scriptOperations, scriptQueries } from './scripts'
import { securityOperations } from './security'
import { serviceOperations } from './service'
import { sharingOperations, sharingQueries } from './sharing'
import { snapshotOperations, snapshotQueries } from './snapshots'
import { syncOperations, syncQueries } from './sync'
import { templateOperations, templateQueries } from './templates'
import { twoFactorOperations } from './two-factor'

/**
 * A new module needs both its import and a line here. Deletion, folders and imports, for example,
 * bring operations but no queries, so they are missing from the second list.
 */
export const operations = [
  ...accountOperations,
  ...apiKeyOperations,
  ...copyOperations,
  ...deletionOperations,
  ...draftOperations,
  ...folderOperations,
  ...importOperations,
  ...mailOperations,
  ...pictureOperations,
  ...projectOperations,
  ...providerOperations,
  ...scriptOperations,
  ...securityOperations,
  ...serviceOperations,
  ...sharingOperations,
  ...historyOperations,
  ...snapshotOperations,
  ...syncOperations,
  ...templateOperations,
  ...twoFactorOperations,
]

/**
 * Kept apart from the operations, so a module that has both is spread once in each list. The desk
 * brings queries only and stands just here.
 */
export const queries = [
  ...accountQueries,
  ...apiKeyQueries,
  ...deskQueries,
  ...draftQueries,
  ...projectQueries,
  ...providerQueries,
  ...scriptQueries,
  ...sharingQueries,
  ...historyQueries,
  ...snapshotQueries,
  ...syncQueries,
  ...templateQueries,
]
