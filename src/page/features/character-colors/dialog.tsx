import { usualSpeechColor } from '#domain/document'
import { event, view } from '#page/core'
import { UiCheckbox, UiClosableTitle, UiColorDot, UiDialogContent, UiKitButton } from '#page/kit'

const Character = view<{ name: string }>('character-colors/character', ({ name }, context) => {
  const { subscribe, dispatch, translate } = context
  const key = name.toLowerCase()
  return (
    <li className="tw:flex tw:min-h-9 tw:items-center tw:gap-3">
      <UiCheckbox
        className="tw:min-w-0 tw:flex-1"
        label={<span className="tw:written tw:truncate">{name}</span>}
        checked={subscribe('highlighted-characters').has(key)}
        onChange={() => dispatch(event('toggle-character-highlight', { name }))}
      />
      <UiColorDot
        aria-label={translate('characters.color-of', 'Color of %1', [name])}
        color={subscribe('character-colors').get(key) ?? usualSpeechColor}
        showNone={false}
        disabled={!subscribe('can-edit-topic?')}
        onChange={(color) => color && dispatch(event('set-character-color', { name, color }))}
      />
    </li>
  )
})

/** Whose lines have a colour in the script, and which. */
export const HighlightCharactersDialog = view('character-colors/highlight-characters-dialog', (_props, context) => {
  const { subscribe, translate } = context
  const characters = subscribe('speaking-characters')
  return (
    <UiDialogContent
      header={
        <UiClosableTitle title={translate('characters.highlight', 'Highlight characters')}>
          {subscribe('highlighted-characters').size > 0 && (
            <UiKitButton
              variant="quiet"
              size="sm"
              label={translate('characters.unselect-all', 'Unselect all')}
              event={event('unselect-all-highlighted-characters')}
            />
          )}
        </UiClosableTitle>
      }
      footer={null}
    >
      {characters.length > 0 ? (
        <ul className="tw:max-h-[50vh] tw:overflow-y-auto">
          {characters.map(({ name }) => (
            <Character key={name} name={name} />
          ))}
        </ul>
      ) : (
        <p className="tw:text-faint-foreground">
          {translate('characters.nobody', 'Characters appear here as you write them.')}
        </p>
      )}
    </UiDialogContent>
  )
})
