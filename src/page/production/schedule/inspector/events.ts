import { entitiesOf, formerSelves, liveBoards, sheetsOfVersions, stripsOf } from '#domain/schedule'
import { defineEvents, event, type NoParams, set } from '#page/core'

declare module '#page/core' {
  interface Events {
    /** The scene of a strip, where it is written. */
    'open-schedule-entity-in-script': { entityId: string; newWindow?: boolean }
    /** Somebody came to a thread from elsewhere: what it is about is shown with it. */
    'show-commented-entity': NoParams
  }
}

export const events = defineEvents({
  'open-schedule-entity-in-script': ({ read }, { entityId, newWindow }) => {
    const { draftId, sceneId } = read('script-of-scene', entityId) ?? {}
    if (draftId === undefined || sceneId === undefined) return undefined
    const topic = ['drafts', draftId] as const
    return newWindow
      ? { dispatch: [event('switch-topic', { topic, newWindow, urlSuffix: `?paragraph-id=${sceneId}` })] }
      : {
          dbUpdates: [set(['pendingNavigation', 'paragraphId'], sceneId)],
          dispatch: [event('switch-topic', { topic })],
        }
  },
  'show-commented-entity': ({ db, read }) => {
    const { document } = db
    const about = read('comment-thread', db.ui.commentsUi?.openThread ?? '')?.root.info.paragraphs[0]?.id
    if (document?.kind !== 'schedule' || about === undefined) return undefined
    const isAbout = (id: string) => id === about || formerSelves(document, id).includes(about)
    const focus = read('schedule-focus')?.id
    if (focus !== undefined && isAbout(focus)) return undefined
    const boards = liveBoards(document)
    const board = boards.find((each) => stripsOf(document, each).some(({ id }) => isAbout(id)))
    const entity =
      (board && stripsOf(document, board).find(({ id }) => isAbout(id))) ??
      [
        ...boards.flatMap(({ scriptVersions }) => sheetsOfVersions(document, scriptVersions)),
        ...entitiesOf(document, 'schedule/sheet', document.production?.['sheets']),
      ].find(({ id }) => isAbout(id))
    return (
      entity && {
        dispatch: [
          ...(board && board.id !== read('current-board-id')
            ? [event('open-schedule-board', { boardId: board.id })]
            : []),
          event('focus-schedule-entity', { entityId: entity.id }),
          event('show-right-sidebar-tab', { tab: 'inspector' }),
          event('open-ui-flag', { key: 'comment-drawer' }),
        ],
      }
    )
  },
})
