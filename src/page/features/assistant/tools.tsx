import { event, view } from '#page/core'
import { UiDropdown, UiKitButton } from '#page/kit'
import { editChoices } from './edit-choices'

/** Among the tools of the text: the paragraph with the caret in other words. */
export const EditTool = view('assistant/edit-tool', (_props, { subscribe, translate }) => {
  const paragraphId = subscribe('focus-state')?.paragraphId
  return (
    <UiDropdown
      icon="phosphor/magic-wand"
      size={subscribe('narrow-screen?') ? 'touch' : 'sm'}
      tooltip={{ label: translate('assistant.edit', 'Edit with AI'), side: 'top' }}
      side="top"
      sideOffset={8}
      disabled={paragraphId === undefined || subscribe('block-selected?')}
      finalFocus={false}
      items={
        paragraphId === undefined ? [] : editChoices(translate, paragraphId, subscribe('paragraph-text', paragraphId))
      }
    />
  )
})

/** Above a note: more about what is selected there, which scripts have at the selection alone, else a question of one's own. */
export const AskTool = view('assistant/ask-tool', (_props, { subscribe, translate }) => {
  const noteId = subscribe('open-note-id') ?? ''
  const delves =
    subscribe('prose-edition?') && subscribe('text-selected?') && subscribe('focus-state')?.place === 'notes'
  const label = delves ? translate('assistant.delve', 'Delve') : translate('assistant.ask-ai', 'Ask AI')
  return (
    <UiKitButton
      variant="quiet"
      size="sm"
      icon="phosphor/magic-wand"
      tooltip={{ label, side: 'bottom' }}
      keepFocus={delves}
      event={delves ? event('delve-deeper') : event('ask-about-note', { noteId })}
    />
  )
})
