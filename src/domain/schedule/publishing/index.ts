// From a script to its schedule. `readScript` says what a schedule wants to know of a script, which takes a while with a
// long one; `publishScript` makes operations of it for the schedule as it is in that moment.
export * from './publish'
export * from './read-script'
export type { ResourceCategories, ResourceCategory } from './resources'
export { respellings } from './respelled'
