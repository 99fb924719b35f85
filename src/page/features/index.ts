import { core, type Feature, uiState } from '#page/core'
import { editor } from '#page/editor'
import { kit } from '#page/kit'
import { sync } from '#page/sync'
import { account } from './account'
import { alternates } from './alternates'
import { analysis } from './analysis'
import { assignments } from './assignments'
import { assistant } from './assistant'
import { changes } from './changes'
import { characterColors } from './character-colors'
import { commands } from './commands'
import { comments } from './comments'
import { copies } from './copies'
import { desk } from './desk'
import { desktopApp } from './desktop-app'
import { drafts } from './drafts'
import { drunkMode } from './drunk-mode'
import { escapeKey } from './escape-key'
import { exchange } from './exchange'
import { find } from './find'
import { footnotes } from './footnotes'
import { formatCheck } from './format-check'
import { goals } from './goals'
import { help } from './help'
import { history } from './history'
import { images } from './images'
import { keptLook } from './kept-look'
import { lockedPages } from './locked-pages'
import { merge } from './merge'
import { news } from './news'
import { notes } from './notes'
import { notifications } from './notifications'
import { onboarding } from './onboarding'
import { outline } from './outline'
import { paragraphMargins } from './paragraph-margins'
import { reviews } from './reviews'
import { sectionFocus } from './section-focus'
import { settings } from './settings'
import { sharing } from './sharing'
import { skillCenter } from './skills'
import { spelling } from './spelling'
import { stash } from './stash'
import { stateInspector } from './state-inspector'
import { tableRead } from './table-read'
import { teams } from './teams'
import { templates } from './templates'
import { translation } from './translation'
import { videos } from './videos'
import { workspace } from './workspace'

/**
 * Everything that the page consists of, from the lowest floor up. What several of them do at one and the same event, they
 * do in this order.
 */
export const features = [
  core,
  uiState,
  sync,
  kit,
  editor,
  analysis,
  drafts,
  exchange,
  desk,
  account,
  onboarding,
  sharing,
  teams,
  notifications,
  workspace,
  history,
  changes,
  outline,
  copies,
  merge,
  lockedPages,
  stash,
  notes,
  templates,
  assignments,
  footnotes,
  images,
  alternates,
  comments,
  reviews,
  characterColors,
  formatCheck,
  paragraphMargins,
  spelling,
  tableRead,
  assistant,
  translation,
  drunkMode,
  goals,
  help,
  news,
  skillCenter,
  stateInspector,
  videos,
  sectionFocus,
  escapeKey,
  keptLook,
  find,
  settings,
  desktopApp,
  commands,
] as const satisfies readonly Feature[]
