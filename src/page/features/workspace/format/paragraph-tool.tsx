import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** How the paragraph at the caret stands on the page. */
export const ParagraphTool = view('workspace/paragraph-tool', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  // On a phone the tools stand above the text.
  const upward = !subscribe('narrow-screen?')
  return (
    <UiKitButton
      variant="quiet"
      size={upward ? 'sm' : 'touch'}
      icon="phosphor/paragraph"
      tooltip={{ label: translate('format.paragraph', 'Paragraph Format'), side: 'top' }}
      disabled={subscribe('block-selected?') || subscribe('focused-paragraph-id') === undefined}
      keepFocus
      onClick={({ currentTarget }) => {
        const { left, top, bottom } = currentTarget.getBoundingClientRect()
        dispatch(event('show-paragraph-format', { position: [left, upward ? top : bottom], upward }))
      }}
    />
  )
})
