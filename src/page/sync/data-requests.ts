import {
  type AppEvent,
  at,
  defineEffects,
  defineEvents,
  defineSubscriptions,
  type EffectsMap,
  event,
  type System,
  set,
} from '#page/core'
import { largestPicture } from '#protocol'
import { whenAgain, withParams } from './answers'
import { isKept } from './kept-changes'
import type { DataRequest, RequestState } from './types'

const keyOf = ({ requestKey, request }: DataRequest) => requestKey ?? request[0]

const setState = (asked: DataRequest, state: RequestState | undefined) =>
  set(['ui', 'requestStates', keyOf(asked)], state)

const dismiss = (id: string | undefined): AppEvent[] => (id === undefined ? [] : [event('dismiss-toast', { id })])

/** The success event learns what the answer wants it to know, unless that would replace something of its own. */
function answered(event: AppEvent, response: object, extraParams: Record<string, unknown> = {}): AppEvent {
  const own = event[1] ?? {}
  const clash = Object.keys(extraParams).some((key) => key in own)
  return withParams(event, { ...(clash ? {} : extraParams), response })
}

/** The server would break the line while the file is still on its way, and nobody would hear why. */
export const pictureTooLarge = ({ translate }: Pick<System, 'translate'>, { size }: Blob) =>
  size > largestPicture
    ? { code: 'too-large' as const, message: translate('server.refused', 'Pictures can have up to 20 MB.') }
    : undefined

export const events = defineEvents({
  'data-request': ({ db, newId, translate }, asked): EffectsMap => {
    const { request, file, workingNotice, keptId } = asked
    if (isKept(request[0]) && keptId === undefined && db.currentAccount)
      return { dispatchAfter: [event('keep-change', { asked })] }
    const noticeId = workingNotice ? newId() : undefined
    const text = typeof workingNotice === 'string' ? workingNotice : translate('sync.working', 'Working...')
    return {
      dispatch: noticeId === undefined ? [] : [event('show-progress-toast', { progressId: noticeId, text })],
      dbUpdates: [setState(asked, { loading: true })],
      webRequest: {
        method: 'POST',
        path: '/data',
        params: { request },
        file,
        onSuccess: event('data-request-succeeded', { asked, noticeId }),
        onFailure: event('data-request-failed', { asked, noticeId }),
      },
    }
  },
  'data-request-succeeded': (_context, { asked, noticeId, response = {} }) => {
    const { queryResults, extraParams, ...answer } = response
    return {
      dbUpdates: [setState(asked, { ...answer, done: true })],
      // Whoever goes on from here finds the changed records in the state.
      dispatchAfter:
        asked.keptId === undefined
          ? queryResults && [event('remote-query-result', { results: queryResults })]
          : [event('kept-change-answered', { id: asked.keptId, results: queryResults })],
      dispatch: [...dismiss(noticeId), ...(asked.onSuccess ? [answered(asked.onSuccess, response, extraParams)] : [])],
    }
  },
  'data-request-failed': (_context, { asked, noticeId, response, error = {}, told }) => {
    const { onFailure, notifyError, errorNotice, keptId } = asked
    if (keptId !== undefined && whenAgain(error) === 'connected')
      return {
        dbUpdates: [setState(asked, undefined)],
        dispatchAfter: [event('kept-change-answered', { id: keptId, waits: true })],
        dispatch: dismiss(noticeId),
      }
    const text = (notifyError ? error.message : undefined) ?? (errorNotice && (error.message ?? errorNotice.text))
    const toast: AppEvent[] = told || text === undefined ? [] : [event('add-toast', { kind: 'error', text })]
    const refused = onFailure && withParams(onFailure, { response, error, told: told || toast.length > 0 })
    return {
      dbUpdates: [setState(asked, { error })],
      dispatch: [
        ...dismiss(noticeId),
        ...toast,
        ...(keptId === undefined
          ? refused
            ? [refused]
            : []
          : [event('kept-change-answered', { id: keptId, refused })]),
      ],
    }
  },
  'upload-to-script': (context, { scriptId, purpose, file, onSuccess, onFailure }) => {
    const error = pictureTooLarge(context, file)
    return error
      ? { dispatch: [withParams(onFailure, { error })] }
      : { backendRequests: [{ request: ['upload-image', { scriptId, purpose }], file, onSuccess, onFailure }] }
  },
  'clear-request-state': (_context, { requestKey }) => ({
    dbUpdates: [set(['ui', 'requestStates', requestKey], undefined)],
  }),
})

export const subscriptions = defineSubscriptions({
  'request-state': (requestKey) => at('ui', 'requestStates', requestKey),
})

export const effects = defineEffects({
  backendRequests: (system, requests) => {
    for (const request of requests) {
      const asked = event('data-request', request)
      // What waits in the queue may be an older answer, which must not come over a change that is on show.
      if (isKept(request.request[0])) system.process(asked)
      else system.dispatch(asked)
    }
  },
})
