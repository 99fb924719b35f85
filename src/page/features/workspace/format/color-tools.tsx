/*
 * Gives the selected text a highlight or a text colour from a palette over a button. ColorTools
 * sets up the same tool twice; each reads its present colour from the marks at the caret and sends
 * the chosen one as an inline format. Where there are no marks at the caret, the tool is disabled.
 */
import { paletteNames } from '#domain/document'
import { type AppEvent, event, view } from '#page/core'
import { colorValue, type IconId, UiColorPalette, UiKitButton, UiPopoverToggle } from '#page/kit'
import { KeepCaret } from './tool'

interface ColorToolProps {
  mark: 'highlight' | 'text-color'
  icon: IconId
  label: string
}

/**
 * The mark is called `text-color` but the event's field `textColor`, so the name is mapped here;
 * `highlight` is the same in both.
 */
const colorEvent = (mark: ColorToolProps['mark'], color: string | undefined): AppEvent =>
  event('toggle-inline-format', mark === 'highlight' ? { highlight: color } : { textColor: color })

/** A colour for the selected text, from the palette over its button. */
const ColorTool = view<ColorToolProps>('workspace/color-tool', ({ mark, icon, label }, context) => {
  const { subscribe, dispatch } = context
  const atCaret = subscribe('marks-at-caret')
  const color = atCaret?.[mark]
  // The mark is part of the key, so the two palettes open and close apart, as `highlight-popover`
  // and `text-color-popover`.
  const flagKey = `${mark}-popover`
  const open = subscribe('ui-flag-open?', flagKey) === true
  return (
    <UiPopoverToggle
      flagKey={flagKey}
      side="top"
      align="center"
      sideOffset={8}
      keepFocus
      disabled={!atCaret}
      trigger={
        <UiKitButton
          variant="quiet"
          size={subscribe('narrow-screen?') ? 'touch' : 'sm'}
          icon={icon}
          tooltip={open ? undefined : { label, side: 'top' }}
          aria-label={label}
          pressed={open}
          disabled={!atCaret}
          keepFocus
          style={color && !open ? { color: colorValue(color) } : undefined}
        />
      }
    >
      <KeepCaret className="tw:w-49 tw:p-2 tw:touch:w-80">
        <UiColorPalette
          color={color}
          colors={paletteNames}
          onChange={(chosen) => {
            dispatch(colorEvent(mark, chosen))
            // A choice closes the palette through the flag that the toggle was given, so both have
            // to use the same key.
            dispatch(event('close-ui-flag', { key: flagKey }))
          }}
        />
      </KeepCaret>
    </UiPopoverToggle>
  )
})

export const ColorTools = view('workspace/color-tools', (_props, { translate }) => (
  <>
    <ColorTool mark="highlight" icon="phosphor/highlighter" label={translate('format.highlight', 'Highlight text')} />
    <ColorTool mark="text-color" icon="phosphor/palette" label={translate('format.text-color', 'Text color')} />
  </>
))
