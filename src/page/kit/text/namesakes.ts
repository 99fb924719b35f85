import { documentTitle, type Titled } from '#domain/document'
import { grouped } from '#domain/grouped'
import type { Translate } from '#page/core'
import { timeAgo } from '../dates/relative'

interface Listed extends Titled {
  id: string
  projectName?: string
  lastUpdated: number
}

/**
 * What tells scripts of one name apart where one picks from a list: their projects, and within one project when they were
 * edited last. Those whose name says it have none.
 */
export function namesakeHints(scripts: readonly Listed[], translate: Translate): Readonly<Record<string, string>> {
  const hints: Record<string, string> = {}
  for (const namesakes of grouped(scripts, (script) => documentTitle(script)).values())
    for (const { id, projectName, lastUpdated } of namesakes.length > 1 ? namesakes : []) {
      const isOnlyOne = namesakes.filter((other) => other.projectName === projectName).length === 1
      const edited = projectName && isOnlyOne ? undefined : timeAgo(lastUpdated, { translate })
      hints[id] = [projectName, edited].filter(Boolean).join(' · ')
    }
  return hints
}
