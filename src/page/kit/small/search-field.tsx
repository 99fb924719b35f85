/*
 * Wraps UiTextField with a magnifier and two ways to empty it. The current text comes from
 * `value`, or else from the stored value under `valueKey`, and decides whether the clear button is
 * there and whether Escape is used up here.
 */
import { event, type ParamsOf, view } from '#page/core'
import { UiTextField, type UiTextFieldProps } from '../fields/text-field'

type UiSearchFieldProps = Omit<UiTextFieldProps, 'icon' | 'button' | 'type'> & { value?: string }

/** A field to search with; Escape and its button empty it. */
export const UiSearchField = view<UiSearchFieldProps>('kit/ui-search-field', (props, context) => {
  const { subscribe, dispatch, translate } = context
  const { valueKey, value, onChange, placeholder = translate('search.placeholder', 'Search…') } = props
  const text = value ?? (valueKey === undefined ? '' : (subscribe('ui-value', valueKey as never) as string | undefined))
  // A stored text is reset by an event that carries the key and no value; onChange hears of an
  // empty text in either case.
  const clear = () => {
    if (valueKey !== undefined) dispatch(event('set-ui-value', { key: valueKey } as ParamsOf<'set-ui-value'>))
    onChange?.('')
  }
  return (
    <UiTextField
      aria-label={placeholder}
      autoComplete="off"
      {...props}
      placeholder={placeholder}
      icon="phosphor/magnifying-glass"
      {...(text && { button: { icon: 'phosphor/x', tooltip: translate('search.clear', 'Clear'), onClick: clear } })}
      onKeyDown={(event) => {
        // In an empty field Escape travels on, so what lies around the field can still react to
        // it.
        if (event.key === 'Escape' && text) {
          event.stopPropagation()
          event.preventDefault()
          clear()
        }
        props.onKeyDown?.(event)
      }}
    />
  )
})
