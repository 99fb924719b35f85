export { type Action, dispatchAll, type Events as ActionEvents } from './action'
export { BetaBadge } from './badge'
export { Button, type ButtonVariant, buttonVariants } from './button/button'
export { UiKitButton, type UiKitButtonProps } from './button/kit-button'
export { type ClassName, cn } from './class-names'
export { type ColorName, colorLabel, colorValue, defaultPalette, isColorName } from './color/colors'
export { ColorSwatch } from './color/dot'
export { useClock, type Weekday, weekdayLabels, weekdays } from './dates/clock'
export * from './dates/format'
export * from './dates/relative'
export { kit } from './feature'
export { UiCheckbox, type UiCheckboxProps } from './fields/checkbox'
export { type FieldValue, UiTextField, type UiTextFieldProps } from './fields/text-field'
export { UiTextarea, type UiTextareaProps } from './fields/textarea'
export { UiIcon, type UiIconProps } from './icon/icon'
export { type IconId, isIconId } from './icon/icon-id'
export { LayerProvider, layerOf, useLayer } from './layer'
export { LoadingDots } from './loading'
export { contextMenuHandler } from './menu/context-menu'
export { UiDropdown, UiDropdownContent, UiDropdownItem, type UiDropdownProps } from './menu/dropdown'
export type { MenuItem, MenuItems } from './menu/menu-item'
export * from './menu/menu-parts'
export {
  DialogDescription,
  DialogFooter,
  DialogTitle,
  UiDialogContent,
  type UiDialogContentProps,
} from './modal/dialog-content'
export { ModalHost, type ModalHostProps } from './modal/modal-host'
export { modalTitleId } from './modal/modal-registry'
export { EmptySheet, UiEmptyState, type UiEmptyStateProps } from './parts/empty'
export * from './parts/field'
export * from './parts/input-group'
export { Separator } from './parts/separator'
export {
  type AvatarAccount,
  accountInitials,
  UiAccountAvatar,
  type UiAccountAvatarProps,
} from './people/account-avatar'
export { Avatar, AvatarBadge, AvatarFallback, AvatarImage, type AvatarSize } from './people/avatar'
export { UiFlagPanel } from './popover/flag-panel'
export { UiAnchoredPopover, type UiAnchoredPopoverProps, UiPopoverToggle } from './popover/popover'
export { UiAlertDialog } from './prompt/alert-dialog'
export { fuzzySearch, type Match, type SearchKey, type SearchOptions } from './search/fuzzy-search'
export { UiSelect, UiSelectItemContent, type UiSelectProps } from './select/select'
export type { SelectOption, SelectOptions, SelectValue } from './select/select-options'
export { parseShortcut, type ShortcutSpec, shortcutGlyphs, shortcutMatches } from './shortcut/shortcut'
export { UiShortcutKeys } from './shortcut/shortcut-keys'
export { UiBoundCheckbox, UiFormToggle, UiToggleBox } from './toggles/bound-checkbox'
export { UiButtonGroup, type UiButtonGroupProps } from './toggles/button-group'
export { UiRadioGroup, type UiRadioGroupProps } from './toggles/radio-group'
export { UiSwitch, type UiSwitchProps } from './toggles/switch'
export { type ToggleGroupItem, UiToggleGroup, type UiToggleGroupProps } from './toggles/toggle-group'
export { type Tooltip, type TooltipOptions, useTooltip } from './tooltip/tip'
export { UiTooltip } from './tooltip/tooltip'
