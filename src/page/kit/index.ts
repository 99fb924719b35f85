export { type Action, dispatchAll, type Events as ActionEvents } from './action'
export { Button, type ButtonVariant, buttonVariants } from './button/button'
export { copyText, UiCopyButton } from './button/copy-button'
export { UiKitButton, type UiKitButtonProps } from './button/kit-button'
export { UiAlert, type UiAlertProps } from './callouts/alert'
export { BetaBadge, UiBadge, type UiBadgeProps } from './callouts/badge'
export { type AccordionItem, UiAccordion, UiCollapsible } from './callouts/collapsible'
export { UiLoader } from './callouts/loader'
export { UiOneTimeTip } from './callouts/one-time-tip'
export { type ClassName, cn } from './class-names'
export { type ColorClasses, colorClasses, hueClass } from './color/color-classes'
export { type ColorName, colorLabel, colorValue, defaultPalette, isColorName } from './color/colors'
export { ColorSwatch } from './color/dot'
export {
  ColorDots,
  colorOptions,
  UiColorDot,
  UiColorPalette,
  type UiColorPaletteProps,
  UiColorPicker,
  UiColorSelect,
} from './color/palette'
export { revisionColorList } from './color/revision-colors'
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
export { WindowedList, type WindowedListProps } from './list/windowed-list'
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
export { type BreadcrumbItem, UiBreadcrumb, type UiBreadcrumbProps } from './navigation/breadcrumb'
export { UiProgressBar, UiProgressRing } from './navigation/progress'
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
export { UiAvatarStack, UiCollaboratorStack } from './people/avatar-stack'
export * from './people/contact-choice'
export { ContactLine, UiContactSelect, type UiContactSelectProps } from './people/contact-select'
export { UiContactsList } from './people/contacts-list'
export { UiAutocompleteInput } from './pick/autocomplete-input'
export { UiAutocompleter, type UiAutocompleterProps } from './pick/autocompleter'
export { UiCombobox, type UiComboboxProps } from './pick/combobox'
export { UiBeatPicker, type UiItemsPickerProps, UiNotesPicker } from './pick/items-picker'
export { Listbox, optionId, useListPosition } from './pick/listbox'
export { filterPickOptions, type PickEntry, type PickOptions } from './pick/matches'
export { UiPickList, type UiPickListProps, UiRemotePickList } from './pick/pick-list'
export { type PickListSearch, pickListResults } from './pick/searches'
export { UiFlagPanel } from './popover/flag-panel'
export { UiAnchoredPopover, type UiAnchoredPopoverProps, UiPopoverToggle } from './popover/popover'
export { UiAlertDialog } from './prompt/alert-dialog'
export { fuzzySearch, type Match, type SearchKey, type SearchOptions } from './search/fuzzy-search'
export { UiSelect, UiSelectItemContent, type UiSelectProps } from './select/select'
export type { SelectOption, SelectOptions, SelectValue } from './select/select-options'
export { parseShortcut, type ShortcutSpec, shortcutGlyphs, shortcutMatches } from './shortcut/shortcut'
export { UiShortcutKeys } from './shortcut/shortcut-keys'
export { accepts, FileDropArea } from './small/file-drop-area'
export { InfoHint } from './small/info-hint'
export { UiPressable } from './small/pressable'
export { UiSearchField } from './small/search-field'
export { SettingsRow } from './small/settings-row'
export { timeText, UiTimeField } from './small/time-field'
export { UiWeekdayPicker } from './small/weekday-picker'
export { MatchedText } from './text/matched-text'
export { RichTextView } from './text/rich-text-view'
export { UiBoundCheckbox, UiFormToggle, UiToggleBox } from './toggles/bound-checkbox'
export { UiButtonGroup, type UiButtonGroupProps } from './toggles/button-group'
export { UiRadioGroup, type UiRadioGroupProps } from './toggles/radio-group'
export { UiSwitch, type UiSwitchProps } from './toggles/switch'
export { type ToggleGroupItem, UiToggleGroup, type UiToggleGroupProps } from './toggles/toggle-group'
export { type Tooltip, type TooltipOptions, useTooltip } from './tooltip/tip'
export { UiTooltip } from './tooltip/tooltip'
