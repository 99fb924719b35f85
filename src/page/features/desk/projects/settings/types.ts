/*
 * Adds the subscriptions and events of the project settings to the core's interfaces, so that
 * names, parameters and results are checked wherever they are used. It has no effect at run time.
 */
import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { Refused } from '#page/sync'
import type { ApiKey, ProjectSettings } from '#protocol'

declare module '#page/core' {
  // Both may give undefined, which views have to handle as not there.
  interface Subscriptions {
    'project-api-keys': (projectId: Id) => { keyIds: readonly Id[] } | undefined
    'api-key': (id: Id) => ApiKey | undefined
  }
  // A refusal carries the complete former settings, since they are put back as a whole.
  interface Events {
    'enable-audit-log': { projectId: Id }
    'set-default-template': { projectId: Id; templateId?: Id }
    /** Changed keys only; nothing as value clears. */
    'change-project-export-settings': { projectId: Id; settings: ProjectSettings['exportSettings'] }
    'project-settings-refused': { projectId: Id; before: ProjectSettings; failure: string } & Refused
    'create-api-key': { projectId: Id; enable?: true }
    /** Of the project that the settings are about. */
    'fetch-api-keys': NoParams
    'save-api-key-label': { keyId: Id; label: string }
    'revoke-api-key': { keyId: Id }
  }
}
