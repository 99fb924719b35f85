/*
 * Turns what is done on the settings pages into effects: store updates, requests, fetches and
 * follow-up events. Changes of the default template and of the export settings pass through
 * changeSettings, which writes to the store first and hands the former settings to the refusal
 * event. The audit log and key events leave the store as it is and just send their request with a
 * notice for failure. A handler that finds nothing to do returns undefined or no effects.
 */
import type { Id } from '#domain/ids'
import { type AppDb, defineEvents, type EffectsMap, event, set } from '#page/core'
import type { DataRequest } from '#page/sync'
import { type ProjectSettings, remoteQuery } from '#protocol'

/**
 * Names the request state that the API page reads for its spinner and for the new key, and clears
 * afterwards.
 */
export const newKeyRequest = 'create-api-key'

/** Shows the change at once; should the server refuse it, what held before comes back with the reason. */
function changeSettings(
  db: AppDb,
  projectId: Id,
  changes: Partial<ProjectSettings>,
  request: DataRequest['request'],
  failure: string,
): EffectsMap {
  // The whole settings object is kept, as a refusal puts it back whole. The merge below is
  // shallow, so a nested object such as exportSettings has to be passed complete or its other
  // fields would vanish. For a project that isn't in the store nothing is sent.
  const before = db.projects?.[projectId]?.settings
  if (!before) return {}
  return {
    dbUpdates: [set(['projects', projectId, 'settings'], { ...before, ...changes })],
    backendRequests: [
      { request, onFailure: event('project-settings-refused', { projectId, before, failure }) } as DataRequest,
    ],
  }
}

/**
 * A refusal puts the settings back in either case; `told` merely leaves out the toast. Labels are
 * trimmed before they are compared and sent, and a missing one counts as empty, so saving ' Build
 * ' over 'Build' asks nothing of the server.
 */
export const events = defineEvents({
  'enable-audit-log': ({ translate }, { projectId }) => ({
    backendRequests: [
      {
        request: ['enable-audit-log', { projectId }],
        errorNotice: { text: translate('projects.not-changed', 'Error changing project info') },
      },
    ],
  }),
  'set-default-template': ({ db, translate }, { projectId, templateId }) =>
    changeSettings(
      db,
      projectId,
      { defaultTemplateId: templateId },
      ['set-default-template', { projectId, templateId }],
      translate('projects.not-changed', 'Error changing project info'),
    ),
  'change-project-export-settings': ({ db, translate }, { projectId, settings }) => {
    // Merged with the new values below, so that the shallow merge in changeSettings keeps the
    // fields not touched.
    const present = db.projects?.[projectId]?.settings.exportSettings ?? {}
    // One differing value is enough. Clearing a field that isn't set compares undefined with
    // undefined and sends nothing, while { watermark: 'B' } over { watermark: 'A' } goes out. The
    // server gets the changed keys, the store the merged object.
    const isNew = Object.entries(settings).some(([key, value]) => present[key as keyof typeof present] !== value)
    return isNew
      ? changeSettings(
          db,
          projectId,
          { exportSettings: { ...present, ...settings } },
          ['change-project-export-settings', { projectId, settings }],
          translate('projects.export-not-changed', 'Error changing export settings'),
        )
      : undefined
  },
  'project-settings-refused': (_context, { projectId, before, failure, error, told }) => ({
    dbUpdates: [set(['projects', projectId, 'settings'], before)],
    dispatch: told
      ? []
      : [event('add-toast', { kind: 'error', text: error?.message ?? failure, contactSupport: true })],
  }),

  'create-api-key': ({ translate }, { projectId, enable }) => ({
    backendRequests: [
      {
        request: ['create-api-key', { projectId, enable }],
        // The key stays in the answer, which goes when the page of the settings does.
        requestKey: newKeyRequest,
        onSuccess: event('fetch-api-keys'),
        errorNotice: { text: translate('api.not-created', 'The key could not be created. Please try again.') },
      },
    ],
  }),
  'fetch-api-keys': ({ read }) => {
    // Read from the state rather than passed in, which lets the event serve unchanged as the
    // Refresh button's click and as the onSuccess of creating a key. If the settings are about no
    // project by then, nothing is fetched.
    const projectId = read('settings-project-id')
    return projectId === undefined
      ? undefined
      : { remoteFetches: [{ ...remoteQuery('project-api-keys', { projectId }), force: true }] }
  },
  'save-api-key-label': ({ db, translate }, { keyId, label }) =>
    (db.apiKeys?.[keyId]?.label ?? '') === label.trim()
      ? undefined
      : {
          backendRequests: [
            {
              request: ['save-api-key-label', { keyId, label: label.trim() }],
              errorNotice: { text: translate('api.not-renamed', 'The key could not be renamed. Please try again.') },
            },
          ],
        },
  'revoke-api-key': ({ translate }, { keyId }) => ({
    backendRequests: [
      {
        request: ['revoke-api-key', { keyId }],
        requestKey: `revoke-api-key ${keyId}`,
        errorNotice: { text: translate('api.not-revoked', 'The key still works: it could not be revoked.') },
      },
    ],
  }),
})
