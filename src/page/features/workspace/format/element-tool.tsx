import { type ElementKind, elementList } from '#domain/document'
import { view } from '#page/core'
import { isIconId, UiDropdown } from '#page/kit'

const iconOf = (kind: string) => {
  const icon = `elements/${kind}`
  return isIconId(icon) ? icon : 'elements/general'
}

/** What the paragraph at the caret is, and what it can become. */
export const ElementTool = view('editor.components.page.text-format/element', (_props, context) => {
  const { subscribe, dispatch, translate, system } = context
  const paragraphId = subscribe('focused-paragraph-id')
  const kind = paragraphId && subscribe('paragraph-kind', paragraphId)
  const narrow = subscribe('narrow-screen?')
  const kinds = elementList(subscribe('element-kinds'))
  const label = kinds.find((element) => element.kind === kind)?.label
  const change = (chosen: ElementKind) => {
    const { focusState } = system.db.ui
    if (focusState) dispatch(['change-element', { ...focusState, kind: chosen }])
  }
  return (
    <UiDropdown
      icon={iconOf(kind ?? 'action')}
      {...(narrow && { label })}
      tooltip={{ label: translate('format.element', 'Change element'), side: 'top' }}
      side="top"
      align={narrow ? 'start' : 'center'}
      sideOffset={8}
      disabled={!paragraphId}
      finalFocus={false}
      closeEvent={['return-to-text']}
      items={kinds.map((element) => ({
        key: element.kind,
        icon: iconOf(element.kind),
        label: translate(`element.${element.kind}`, element.label ?? element.kind),
        className: element.kind === kind ? 'tw:[&>svg]:text-mark' : undefined,
        onClick: () => change(element.kind),
      }))}
    />
  )
})
