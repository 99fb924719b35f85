import type { Id } from '#domain/ids'
import type { PathOp } from '#domain/operations'
import { type AppDb, type EffectsMap, event, mergeEffects, set, type Topic, type TopicEffects } from '#page/core'
import { remoteQuery } from '#protocol'
import { type DeskSection, deskSections } from './types'

/** Branches of `ui` that outlive a visit to the desk. */
const survivors = new Set(['ephemeralWindow', 'requestStates', 'skillCenter', 'sprint', 'toasts'])

/** Menus, dialogs and all else that belonged to the screen before are gone with it. */
const emptyUi = ({ ui }: AppDb): PathOp =>
  set(['ui'], Object.fromEntries(Object.entries(ui).filter(([branch]) => survivors.has(branch))))

export const isDesk = ([kind]: Topic): boolean => kind === 'desk' || kind === 'desk/project-folder'

function open(db: AppDb, section: DeskSection | undefined, id?: Id, folderId?: Id): EffectsMap {
  const topic = folderId === undefined ? ['desk', section, id] : ['desk/project-folder', id, folderId]
  const path = ['', 'desk', section, id, folderId && 'folders', folderId]
  const present = (parts: readonly (string | undefined)[]) => parts.filter((part) => part !== undefined)
  const projectId = section === 'projects' ? id : undefined
  return {
    navigate: { path: present(path).join('/'), topic: present(topic) as unknown as Topic },
    dbUpdates: [
      emptyUi(db),
      set(['deskUi', 'section'], section),
      set(['deskUi', 'projectId'], projectId),
      set(['deskUi', 'folderId'], folderId),
    ],
    // Whoever moves about on the desk has seen it just now; whoever comes from a document wants it as it is.
    dispatch: [event('fetch-desk', isDesk(db.topic) ? {} : { maxAge: 0 })],
  }
}

const isSection = (name: string | undefined): name is DeskSection => deskSections.some((section) => section === name)

export const enterDesk: TopicEffects = ({ db }, [, asked, named]) => {
  const { lastSection, projectId } = db.deskUi ?? {}
  const [section, id] = asked === 'back' ? [lastSection, projectId] : [asked, named]
  if (section === 'scripts') return open(db, 'documents')
  if (section === 'assignments' && id === undefined) return open(db, 'teams')
  // An address that somebody wrote by hand, or of a page that is no more, leads to the first one.
  return isSection(section) ? open(db, section, id) : open(db, undefined)
}

export const enterProjectFolder: TopicEffects = ({ db }, [, projectId, folderId]) =>
  open(db, 'projects', projectId, folderId)

/** A script opens by its own address; one that can't be had leaves its visitor on the desk. */
export const enterScript: TopicEffects = ({ db }, [, scriptId = '']) => {
  const found = event('open-script-of-address', { scriptId })
  return mergeEffects(open(db, undefined), {
    remoteFetches: [{ ...remoteQuery('scripts', scriptId), onSuccess: found, onFailure: found }],
  })
}

/** An address that brings the script to import with it. */
export const enterQuickCreate: TopicEffects = ({ db }, [, importLink]) =>
  mergeEffects(open(db, 'documents'), { dispatch: [event('open-new-script-dialog', { importLink })] })

/** Remembers the section, so that ['desk', 'back'] leads there again. */
export const leaveDesk: TopicEffects = ({ db }) => ({
  dbUpdates: [emptyUi(db), set(['deskUi', 'lastSection'], db.deskUi?.section), set(['deskUi', 'section'], undefined)],
})

export const deskPath = (...parts: readonly string[]): string => ['/desk', ...parts].join('/')
