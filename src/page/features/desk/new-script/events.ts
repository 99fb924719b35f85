import { titleFromFileName } from '#domain/exchange'
import { roleAtLeast } from '#domain/roles'
import {
  type AppDb,
  defineEvents,
  dissoc,
  type EffectsMap,
  type EventContext,
  type Events,
  event,
  type Forms,
  formState,
  set,
} from '#page/core'
import { type CreateScriptRequest, type Project, remoteQuery } from '#protocol'
import { canImport, importChoice, isForServer, isTooLarge, tooLargeText } from '../../exchange'
import { scriptOf } from '../script-actions/change-script'
import type { NewScript } from './types'

const usualPageTarget = 110

/** What the server says when another file would do. */
const fileRefusals: ReadonlySet<string> = new Set(['unsupported-type', 'too-large', 'invalid'])

const setForm = (fields: object) =>
  Object.entries(fields).map(([field, value]) => set(['ui', 'forms', 'new-script', field], value))

/** The folder that the writer looks at, when the script goes into the project that it belongs to. */
function folderFor({ deskUi }: AppDb, projectId: string | undefined) {
  return projectId !== undefined && deskUi?.projectId === projectId ? deskUi.folderId : undefined
}

/** What the dialog put into its fields for a file that wasn't opened yet gives way to what the file says. */
function typedAbout(file: File | undefined, form: Partial<Forms['new-script']>, userName: string | undefined) {
  const { title, writtenBy, importLink } = form
  const isRead = file ? !isForServer(file.name) : !importLink
  if (isRead) return { title, writtenBy }
  return {
    title: file && title === titleFromFileName(file.name) ? undefined : title,
    writtenBy: writtenBy === userName ? undefined : writtenBy,
  }
}

/** What was typed goes with every source. Only a blank script begins with its project's own template. */
function creationRequest({ db, read, newId }: EventContext, params: NewScript): CreateScriptRequest {
  const { file, scriptId, title, writtenBy } = params
  const form = formState(db, 'new-script')
  const projectId = params.projectId ?? form.projectId
  const importLink = params.importLink ?? form.importLink
  const blank = !file && !importLink && scriptId === undefined
  const userName = db.currentAccount?.name
  const typed = typedAbout(file, form, userName)
  const project = read('open-projects').find(({ id }) => id === projectId)
  return {
    edition: db.appId,
    id: form.id ?? newId(),
    projectId,
    folderId: folderFor(db, projectId),
    meta: {
      title: title ?? typed.title,
      subtitle: form.subtitle,
      // Files say themselves who wrote them.
      writtenBy: writtenBy ?? typed.writtenBy ?? (file || importLink ? undefined : userName),
      pageTarget: form.pageTarget,
    },
    assumedWriter: file && form.writtenBy,
    scriptId,
    importLink,
    templateId: blank ? chosenTemplate(form, project) : undefined,
    templateData: params.templateData,
  }
}

/** Where nobody has chosen one, the project's own. */
export const chosenTemplate = ({ templateId }: Partial<Forms['new-script']>, project: Project | undefined) =>
  templateId === null ? undefined : (templateId ?? project?.settings.defaultTemplateId)

type Wishes = Events['open-new-script-dialog']

function showDialog({ db, newId }: EventContext, { projectId, importLink, templateId }: Wishes): EffectsMap {
  const { outline = [], format = [] } = db.deskData?.templates ?? {}
  const values = {
    open: true,
    // Made here, so that a second try can't make a second script.
    id: newId(),
    writtenBy: db.currentAccount?.name,
    pageTarget: usualPageTarget,
    projectId,
    importLink,
    templateId,
  }
  return {
    // They say what they ask for; the desk knows only their names.
    remoteFetches: outline.length + format.length > 0 ? [remoteQuery('templates')] : [],
    dispatch: [event('fill-form', { form: 'new-script', values })],
    // On a slow machine the title is typed before its field is there.
    awaitText: 'here',
  }
}

/** Prose begins without a dialog, unless its template asks for something. */
function beginDocument({ newId, translate }: EventContext, wishes: Wishes): EffectsMap {
  const { projectId, import: byFile, importLink, templateId } = wishes
  if (templateId)
    return {
      dispatchBefore: [event('fill-form', { form: 'new-script', values: { id: newId(), templateId, projectId } })],
      remoteFetches: [
        {
          ...remoteQuery('templates'),
          onSuccess: event('create-or-import-script', {}),
          onFailure: event('create-script-failed', {}),
        },
      ],
    }
  if (!byFile) return { dispatch: [event('create-or-import-script', { projectId, importLink })] }
  const text = translate('desk.drop-files', 'You can drop any files on the app to start importing')
  return { dispatch: [event('add-toast', { bubble: true, icon: 'phosphor/download-simple', text, duration: 5000 })] }
}

export const events = defineEvents({
  'open-new-script-dialog': (context, { projectId = context.db.deskUi?.projectId, ...params }) =>
    context.db.appId === 'quorvel'
      ? beginDocument(context, { projectId, ...params })
      : showDialog(context, { projectId, ...params }),
  'close-new-script-dialog': () => ({ dispatch: [event('clear-form', { form: 'new-script' })] }),

  'check-import-file': ({ db, translate }, { fileName, ...about }) => {
    const { title, writtenBy, aboutFile } = formState(db, 'new-script')
    if (fileName === undefined) {
      // What the file said goes with it; what was written stays.
      const own = {
        ...(title === aboutFile?.title && { title: undefined }),
        ...(writtenBy === aboutFile?.writtenBy && { writtenBy: undefined }),
      }
      const nothing = { fileName, aboutFile: undefined, importLink: undefined, fileError: undefined }
      return { dbUpdates: setForm({ ...nothing, ...(aboutFile && own) }) }
    }
    if (!canImport(fileName))
      return { dbUpdates: setForm({ fileError: translate('desk.choose', 'Choose %1', [importChoice]) }) }
    // A file that has no writer has none here, unless somebody was typed; some say theirs only to the server.
    const isNobodys = !about.writtenBy && !isForServer(fileName) && writtenBy === db.currentAccount?.name
    const said = isNobodys ? { ...about, writtenBy: '' } : about
    return {
      dbUpdates: setForm({ fileName, ...said, aboutFile: said, templateId: undefined, fileError: undefined }),
    }
  },

  'create-or-import-script': (context, params) => {
    if (formState(context.db, 'new-script').busy) return undefined
    if (params.file && isTooLarge(params.file)) {
      const message = tooLargeText(context.translate)
      return { dispatch: [event('create-script-failed', { error: { code: 'too-large', message } })] }
    }
    const request = creationRequest(context, params)
    const variables = context.db.templates?.[request.templateId ?? '']?.data.source?.variables
    if (variables?.size && !params.templateData)
      return { dbUpdates: setForm({ variables: [...variables].sort(), projectId: request.projectId }) }
    return {
      dbUpdates: setForm({ busy: true, error: undefined, fileError: undefined }),
      awaitText: 'elsewhere',
      webRequest: {
        method: 'POST',
        path: params.file || request.importLink ? '/import_scripts' : '/scripts',
        params: request,
        file: params.file,
        onSuccess: event('script-created', {}),
        onFailure: event('create-script-failed', {}),
      },
    }
  },
  'script-created': (_context, { response }) =>
    response && {
      dispatch: [
        event('close-new-script-dialog'),
        event('fetch-desk', { force: true }),
        event('switch-topic', { topic: ['drafts', response.draftId] }),
        ...(response.leftOut ? [event('file-partly-read', { leftOut: response.leftOut })] : []),
      ],
    },
  'create-script-failed': ({ db, translate }, { error, told }) => {
    const text =
      error?.code === 'offline'
        ? translate('desk.create-offline', 'You are offline. Connect to the internet, then try again.')
        : (error?.message ?? translate('desk.create-failed', 'The script could not be created. Please try again.'))
    const field = error?.code && fileRefusals.has(error.code) ? 'fileError' : 'error'
    if (formState(db, 'new-script').open)
      return { dbUpdates: setForm({ busy: false, variables: undefined, [field]: text }), awaitText: 'nowhere' }
    return {
      dbUpdates: [dissoc(['ui', 'forms'], 'new-script')],
      awaitText: 'nowhere',
      dispatch: told ? [] : [event('add-toast', { kind: 'error', text })],
    }
  },

  /** Without the dialog behind it nothing of what was chosen may be left for the next script. */
  'close-template-data': ({ db }) =>
    formState(db, 'new-script').open
      ? { dbUpdates: setForm({ variables: undefined }) }
      : { dispatch: [event('clear-form', { form: 'new-script' })] },

  /** The copy stands beside the script, where the writer may put one. */
  'duplicate-script': ({ db }, { scriptId, title }) => {
    const project = db.projects?.[scriptOf(db, scriptId)?.projectId ?? '']
    const projectId = roleAtLeast(project?.role, 'author') ? project?.id : undefined
    return { dispatch: [event('create-or-import-script', { scriptId, title, projectId })] }
  },
})
