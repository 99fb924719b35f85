// The schedule of a film. Facts are stored, as paragraphs of its document (`entities`); conclusions are made of them
// (`schedule-index`): a day has no date, it has a place, and the board a first day. Edits are functions from a document
// to operations (`edits`).
export * from './attachment-files'
export type { BoardIndex, DayEntry, StripEntry, StripTimes } from './board-index'
export * from './dates'
export * from './day-out-of-days'
export * from './edits'
export * from './entities'
export * from './estimate'
export * from './filters'
export * from './resource-texts'
export { hasNoDate, isPossibleOn, type SceneFacts, type Scenes, sceneField } from './scenes'
export * from './schedule-index'
export * from './settings'
export * from './strip-columns'
export * from './strip-texts'
export * from './versions'
export * from './views'
