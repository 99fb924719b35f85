// What the camera is to see: the shots of a script by its scenes, and those of a schedule by its scenes and days.

export * from '#domain/schedule/shots'
export * from './edits'
export * from './groups'
