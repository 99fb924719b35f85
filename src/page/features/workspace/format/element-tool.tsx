import { elementList } from '#domain/document'
import { view } from '#page/core'
import { isIconId, UiDropdown } from '#page/kit'

const iconOf = (kind: string) => {
  const icon = `elements/${kind}`
  return isIconId(icon) ? icon : 'elements/general'
}

/** What the paragraph at the caret is, and what it can become. */
export const ElementTool = view('editor.components.page.text-format/element', (_props, context) => {
  const { subscribe, dispatch, translate, system } = context
  const focus = subscribe('focus-state')
  const kind = focus && subscribe('paragraph-kind', focus.paragraphId)
  const narrow = subscribe('narrow-screen?')
  const kinds = elementList(subscribe('element-kinds'))
  const label = kinds.find((element) => element.kind === kind)?.label
  const backToText = () => {
    const { focusState } = system.db.ui
    if (focusState) dispatch(['focus-paragraph', { ...focusState, scroll: false }])
  }
  return (
    <UiDropdown
      icon={iconOf(kind ?? 'action')}
      {...(narrow && { label })}
      tooltip={{ label: translate('format.element', 'Change element'), side: 'top' }}
      side="top"
      align={narrow ? 'start' : 'center'}
      sideOffset={8}
      disabled={!focus}
      finalFocus={false}
      onClose={backToText}
      items={
        focus
          ? kinds.map((element) => ({
              key: element.kind,
              icon: iconOf(element.kind),
              label: translate(`element.${element.kind}`, element.label ?? element.kind),
              className: element.kind === kind ? 'tw:[&>svg]:text-mark' : undefined,
              event: [
                'change-element',
                {
                  paragraphId: focus.paragraphId,
                  orderPath: focus.orderPath,
                  offset: focus.offset,
                  kind: element.kind,
                },
              ],
            }))
          : []
      }
    />
  )
})
