/*
 * Draws the API part of a project's settings: the project's public name, the button that enables
 * the API or creates a key, and the table of keys. Nothing is written here directly: clicks send
 * events, and the rows, loaders and spinners follow from subscriptions. A newly created key takes
 * its own path, out of the request state kept under newKeyRequest and into a warning above the
 * table. The project comes from useSettingsProject, so the page shows loading rows until that
 * record is there.
 */
import { useEffect, useState } from 'react'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import {
  formatDatePlain,
  KeptField,
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
  UiAlert,
  UiCopyButton,
  UiKitButton,
  UiLoader,
} from '#page/kit'
import type { Project } from '#protocol'
import { LoadingRows } from '../../scripts-page/loading-rows'
import { newKeyRequest } from './events'
import { useSettingsProject } from './project'

/**
 * Takes an id alone and subscribes to the record itself. Whether revokedAt is undefined decides
 * the row's shape: a live key has an editable label and a revoke button, a revoked one has plain
 * text and no action, so neither of these events can start from its row.
 */
const KeyRow = view<{ keyId: Id }>('desk/key-row', ({ keyId }, context) => {
  const { subscribe, dispatch, translate } = context
  // Revoking takes two clicks. The first sets isSure, which turns the button red and changes its
  // label; the second dispatches the event. Leaving the button resets it, so a forgotten first
  // click doesn't turn a later one into a revocation.
  const [isSure, setSure] = useState(false)
  const key = subscribe('api-key', keyId)
  // An id may be listed without a record in the store, and then its row is left out. The return
  // must stay below useState, since React needs the same hooks in the same order at each render.
  if (!key) return null
  const { label, createdAt, lastUsedAt, revokedAt } = key
  const untitled = translate('api.untitled', 'Untitled key')
  return (
    <TableRow>
      <TableCell>
        {revokedAt === undefined ? (
          <KeptField
            whenLeft
            id={`api-key-label-${keyId}`}
            size="sm"
            aria-label={translate('api.key', 'Key')}
            placeholder={untitled}
            value={label}
            onSave={(name = '') => dispatch(event('save-api-key-label', { keyId, label: String(name) }))}
          />
        ) : (
          label || untitled
        )}
      </TableCell>
      <TableCell>{formatDatePlain(createdAt)}</TableCell>
      <TableCell>{lastUsedAt === undefined ? '—' : formatDatePlain(lastUsedAt)}</TableCell>
      <TableCell>
        {revokedAt === undefined ? translate('api.active', 'Active') : translate('api.revoked', 'Revoked')}
      </TableCell>
      <TableCell className="tw:text-right">
        {revokedAt === undefined && (
          <UiKitButton
            size="sm"
            variant={isSure ? 'destructive' : 'outline'}
            label={isSure ? translate('api.revoke-sure', 'Confirm revoke') : translate('api.revoke', 'Revoke')}
            loading={subscribe('request-state', `revoke-api-key ${keyId}`)?.loading}
            onClick={() => (isSure ? dispatch(event('revoke-api-key', { keyId })) : setSure(true))}
            onBlur={() => setSure(false)}
          />
        )}
      </TableCell>
    </TableRow>
  )
})

/**
 * Passes ids on to the rows, which look up their own records.
 */
const Keys = view<{ project: Project }>('desk/keys', ({ project }, context) => {
  const { subscribe, translate } = context
  // Undefined means that no list is there yet and shows the loader; an empty list is truthy and
  // gives a table with its header and no rows. For display the order is turned round, so ['a',
  // 'b', 'c'] is shown as c, b, a. toReversed makes a copy for this, where reverse would change
  // the subscribed array itself.
  const keyIds = subscribe('project-api-keys', project.id)?.keyIds
  if (!keyIds) return <UiLoader />
  return (
    <Table>
      <TableHeader>
        <TableRow>
          <TableHead>{translate('api.key', 'Key')}</TableHead>
          <TableHead>{translate('api.created', 'Created')}</TableHead>
          <TableHead>{translate('api.last-used', 'Last Used')}</TableHead>
          <TableHead>{translate('api.status', 'Status')}</TableHead>
          <TableHead />
        </TableRow>
      </TableHeader>
      <TableBody>
        {keyIds.toReversed().map((keyId) => (
          <KeyRow key={keyId} keyId={keyId} />
        ))}
      </TableBody>
    </Table>
  )
})

/** It lies in the answer of the request alone, and goes with this page. */
const FreshKey = view('desk/fresh-key', (_props, { subscribe, dispatch, translate }) => {
  // The create request files its answer under the same constant, so both sides have to keep using
  // it.
  const key = subscribe('request-state', newKeyRequest)?.['key']
  // The effect does nothing when it runs; it returns a cleanup, which React calls when this view
  // unmounts. That drops the key from the request state, just as the Hide button does. It stands
  // before the early return because hooks may not be skipped between renders.
  useEffect(() => () => dispatch(event('clear-request-state', { requestKey: newKeyRequest })), [dispatch])
  // There is no string before a request, while one has yet to be answered, or after the state was
  // cleared. The check also narrows the type for the code and copy button below.
  if (typeof key !== 'string') return null
  return (
    <UiAlert
      variant="warn"
      title={translate('api.once', 'You will not be able to view this key again')}
      label={<code className="tw:written tw:break-all tw:select-all">{key}</code>}
      action={
        <span className="tw:flex tw:gap-2">
          <UiCopyButton size="sm" label={translate('api.copy', 'Copy')} text={key} />
          <UiKitButton
            size="sm"
            variant="outline"
            label={translate('api.hide', 'Hide')}
            event={event('clear-request-state', { requestKey: newKeyRequest })}
          />
        </span>
      }
    />
  )
})

/** The keys with which other programs read the project. */
export const ProjectApiPage = view('desk/project-api-page', (_props, { subscribe, translate }) => {
  // Until the project is there, FreshKey isn't mounted either. Further down it stands outside the
  // choice between enabled and disabled on purpose: enabling the API switches that branch, and a
  // FreshKey inside it would be unmounted and would clear the key it had to show.
  const project = useSettingsProject()
  if (!project) return <LoadingRows />
  const { id: projectId, settings } = project
  // The same text is shown and copied; an id of 'p1' gives 'project_p1'.
  const name = `project_${projectId}`
  // Read once for both branches, as the Create and the Enable button send the same event under the
  // same request key. They differ in `enable: true` alone.
  const creating = subscribe('request-state', newKeyRequest)?.loading
  return (
    <div className="tw:flex tw:flex-col tw:gap-5">
      <div className="tw:flex tw:items-center tw:gap-2">
        <span className="tw:font-medium">{translate('api.project-id', 'Project ID')}</span>
        <code className="tw:written tw:min-w-0 tw:flex-1 tw:truncate tw:text-xs tw:select-all">{name}</code>
        <UiCopyButton variant="outline" size="sm" label={translate('api.copy', 'Copy')} text={name} />
      </div>
      <FreshKey />
      {settings.apiSettings?.enabled ? (
        <>
          <div className="tw:flex tw:justify-end tw:gap-2">
            <UiKitButton
              variant="outline"
              size="sm"
              label={translate('api.refresh', 'Refresh')}
              loading={subscribe('fetch-state', 'project-api-keys', { projectId })?.inFlight}
              event={event('fetch-api-keys')}
            />
            <UiKitButton
              size="sm"
              icon="phosphor/plus"
              label={translate('api.create', 'Create')}
              loading={creating}
              event={event('create-api-key', { projectId })}
            />
          </div>
          <Keys project={project} />
        </>
      ) : (
        <>
          <p className="tw:text-muted-foreground">
            {translate(
              'api.enable-text',
              'Enabling the API will make snapshots of the scripts available through an API key',
            )}
          </p>
          <UiKitButton
            className="tw:w-fit"
            label={translate('api.enable', 'Enable API')}
            loading={creating}
            event={event('create-api-key', { projectId, enable: true })}
          />
        </>
      )}
    </div>
  )
})
