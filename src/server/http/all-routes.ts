import type { CallTable } from '../call'
import type { Settings } from '../settings'
import { distributionRoutes } from './distribution-routes'
import { exportRoutes } from './export-routes'
import { helpRoutes } from './help-routes'
import { informationRoutes } from './information-pages'
import { installerRoutes } from './installer-routes'
import { type AskedServices, legalRoutes } from './legal-pages'
import { passwordResetRoutes } from './password-reset'
import { pictureRoutes } from './picture-routes'
import { projectApiRoutes } from './project-api'
import { providerRoutes } from './provider-routes'
import { reportRoutes } from './report-routes'
import type { Route } from './routes'
import { scriptRoutes } from './script-routes'
import { serviceRoutes } from './service-routes'
import { sessionRoutes } from './session-routes'
import { siteRoutes } from './site-routes'
import { tableReadRoutes } from './table-read-routes'

/** Every address that the server itself answers. */
export const allRoutes = (
  calls: CallTable,
  {
    dataFolder,
    edition,
    takesReports,
    reportRoom,
    support,
    analytics,
    ...asked
  }: Pick<Settings, 'dataFolder' | 'edition' | 'takesReports' | 'reportRoom' | 'support'> & AskedServices,
): Route[] => [
  ...serviceRoutes(calls, { edition, takesReports, analytics }),
  ...sessionRoutes,
  ...providerRoutes,
  ...siteRoutes,
  ...passwordResetRoutes,
  ...scriptRoutes,
  ...pictureRoutes,
  ...tableReadRoutes,
  ...exportRoutes,
  ...distributionRoutes,
  ...projectApiRoutes,
  ...(takesReports ? reportRoutes(dataFolder, reportRoom, support) : []),
  ...legalRoutes(dataFolder, { ...asked, analytics }),
  ...installerRoutes,
  ...helpRoutes,
  ...informationRoutes,
]
