import { accountOperations, accountQueries } from './accounts'
import { deskQueries } from './desk'
import { draftOperations, draftQueries } from './drafts'
import { folderOperations } from './folders'
import { projectOperations, projectQueries } from './projects'
import { scriptOperations, scriptQueries } from './scripts'
import { sharingOperations, sharingQueries } from './sharing'
import { syncOperations, syncQueries } from './sync'

export const operations = [
  ...accountOperations,
  ...draftOperations,
  ...folderOperations,
  ...projectOperations,
  ...scriptOperations,
  ...sharingOperations,
  ...syncOperations,
]

export const queries = [
  ...accountQueries,
  ...deskQueries,
  ...draftQueries,
  ...projectQueries,
  ...scriptQueries,
  ...sharingQueries,
  ...syncQueries,
]
