// How a script sounds: `lines` says what is heard of each paragraph, `language` who could read it, `cast` who says it with
// which voice, `reading` what follows when somebody begins to listen, and `clip` names the sound of a paragraph by all
// that is heard in it.
export * from './cast'
export * from './clip'
export * from './language'
export * from './lines'
export * from './reading'
