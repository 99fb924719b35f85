import { measureDocuments } from './documents'
import { report } from './figures'
import { measurePage } from './page'

const kept = report([...(await measurePage()), ...(await measureDocuments())])
process.exit(kept ? 0 : 1)
