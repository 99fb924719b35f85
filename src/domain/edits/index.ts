// What people and the house do to a script as a whole: setting text aside and bringing it back, leaving out a scene,
// beginning from a template, mending what is damaged. Each function returns the operations that do it.

export * from './footnotes'
export * from './migrations'
export * from './omitted-scene'
export * from './stash'
export * from './stashed'
export * from './template'
export * from './validation'
