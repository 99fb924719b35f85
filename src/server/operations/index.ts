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
import { scriptOperations, scriptQueries } from './scripts'
import { securityOperations } from './security'
import { serviceOperations } from './service'
import { sharingOperations, sharingQueries } from './sharing'
import { snapshotOperations, snapshotQueries } from './snapshots'
import { syncOperations, syncQueries } from './sync'
import { templateOperations, templateQueries } from './templates'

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
  ...scriptOperations,
  ...securityOperations,
  ...serviceOperations,
  ...sharingOperations,
  ...historyOperations,
  ...snapshotOperations,
  ...syncOperations,
  ...templateOperations,
]

export const queries = [
  ...accountQueries,
  ...apiKeyQueries,
  ...deskQueries,
  ...draftQueries,
  ...projectQueries,
  ...scriptQueries,
  ...sharingQueries,
  ...historyQueries,
  ...snapshotQueries,
  ...syncQueries,
  ...templateQueries,
]
