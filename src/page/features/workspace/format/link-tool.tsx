/*
 * A toolbar button whose popover depends on the marks at the caret: a menu for an address, another
 * for a linked paragraph, or else the field for setting a link. It also shows as pressed while the
 * caret is in a link.
 */
import { view } from '#page/core'
import { UiKitButton, UiPopoverToggle } from '#page/kit'
import { LinkField, LinkMenu, linkPopover, ParagraphLinkMenu } from './link-menus'

/** Ties the selected text to an address, or shows the one that it has. */
export const LinkTool = view('workspace/link-tool', (_props, { subscribe, translate }) => {
  const marks = subscribe('marks-at-caret')
  const link = marks?.link
  const paragraphLink = marks?.['paragraph-link']
  const open = subscribe('ui-flag-open?', linkPopover) === true
  const linked = link !== undefined || paragraphLink !== undefined
  // In a link the caret alone is enough, since there is something to show; a new link needs
  // selected text. `text-selected?` is true for a block selection as well, so that has to be ruled
  // out on its own.
  const disabled = subscribe('block-selected?') || (!linked && !subscribe('text-selected?'))
  const label = translate('format.link', 'Add link')
  return (
    <UiPopoverToggle
      flagKey={linkPopover}
      side="top"
      align="center"
      sideOffset={8}
      disabled={disabled}
      trigger={
        <UiKitButton
          variant="quiet"
          size={subscribe('narrow-screen?') ? 'touch' : 'sm'}
          icon="phosphor/link-simple"
          tooltip={open ? undefined : { label, shortcut: subscribe('command-shortcut', 'add-link'), side: 'top' }}
          aria-label={label}
          pressed={open || linked}
          disabled={disabled}
          keepFocus
        />
      }
    >
      {link !== undefined ? (
        <LinkMenu link={link} />
      ) : paragraphLink !== undefined ? (
        <ParagraphLinkMenu targetId={paragraphLink} />
      ) : (
        <LinkField />
      )}
    </UiPopoverToggle>
  )
})
