// Buttons of the assistant. They come where a server has a model, once there is a place for them.
export { AiImageTool } from './image-tool'
export { LearnButton } from './learn-button'
export { LiveEditsButton } from './live/button'
export { OutlineAdviceButton } from './outline/button'
export { AskTool, EditTool } from './tools'
