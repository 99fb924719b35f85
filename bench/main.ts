import { measureDocuments } from './documents'
import { report } from './figures'
import { measureServerMerge } from './merging'
import { measurePage } from './page'

const kept = report([...(await measurePage()), ...(await measureDocuments()), ...(await measureServerMerge())])
process.exit(kept ? 0 : 1)
