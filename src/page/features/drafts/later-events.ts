import * as leftWork from './left-work'
import * as lostDrafts from './lost-drafts'

export const events = { ...leftWork.events, ...lostDrafts.events }
