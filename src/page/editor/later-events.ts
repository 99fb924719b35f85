import * as contdQuestion from './state/contd-question'
import * as dialogueNumber from './state/dialogue-number'
import * as sceneOrder from './state/scene-order'

export const events = { ...contdQuestion.events, ...dialogueNumber.events, ...sceneOrder.events }
