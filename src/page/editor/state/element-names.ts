import type { ElementEntry, ElementKind } from '#domain/document'
import type { Translate } from '#page/core'
import { type IconId, isIconId } from '#page/kit'

/** As menus call it: built-in elements in the reader's language, others as their writer named them. */
export const elementName = ({ kind, label }: Pick<ElementEntry, 'kind' | 'label'>, translate: Translate): string =>
  label ? translate(`element.${kind}`, label) : translate('element.custom', 'Custom element')

export const elementIcon = (kind: ElementKind): IconId => {
  const icon = `elements/${kind}`
  return isIconId(icon) ? icon : 'elements/general'
}
