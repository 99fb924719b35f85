import { type KeyboardEvent, useId, useState } from 'react'
import { listedName } from '#domain/breakdown'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { ColorSwatch, FilterInput, Listbox, UiIcon, UiKitButton, UiPopoverToggle, useListPosition } from '#page/kit'

const flagKey = 'add-tagging-popover'

/** All that the scene doesn't have yet, by its name; the first entry makes something new. */
const TaggingSearch = view<{ sceneId: Id }>('production/tagging-search', ({ sceneId }, context) => {
  const { subscribe, dispatch, translate } = context
  const listId = useId()
  const [text, setText] = useState('')
  const wanted = text.trim().toLowerCase()
  const places = subscribe('breakdown')?.places
  const taggings = subscribe('taggings')
  const found = subscribe('offered-breakdown-tags').flatMap((category) =>
    taggings
      .filter(({ id, content, category: of }) => {
        const scenes = of === category.id ? places?.get(id)?.sceneIds : undefined
        return scenes && !scenes.includes(sceneId) && content.text.toLowerCase().includes(wanted)
      })
      .map((tagging) => ({ tagging, category })),
  )
  const { active, setPosition, move } = useListPosition(found.length + 1)
  const choose = (index: number) => {
    const { tagging } = found[index - 1] ?? {}
    dispatch(event('close-ui-flag', { key: flagKey }))
    dispatch(
      tagging
        ? event('add-tagging-scene', { taggingId: tagging.id, sceneId })
        : event('open-create-tagging', { sceneId, name: text }),
    )
  }
  const press = (keyEvent: KeyboardEvent) => {
    if (keyEvent.nativeEvent.isComposing || move(keyEvent) || keyEvent.key !== 'Enter') return
    keyEvent.preventDefault()
    choose(active)
  }
  const label = translate('breakdown.search', 'Search elements')
  return (
    <>
      <FilterInput
        id="add-tagging-input"
        listId={listId}
        active={active}
        label={label}
        placeholder={translate('breakdown.search-here', 'Search elements...')}
        value={text}
        onChange={(next) => {
          setText(next)
          setPosition(0)
        }}
        onKeyDown={press}
      />
      <Listbox
        id={listId}
        aria-label={label}
        count={found.length + 1}
        active={active}
        optionKey={(index) => found[index - 1]?.tagging.id ?? 'create'}
        onPoint={setPosition}
        onChoose={choose}
        renderOption={(index) => {
          const { tagging, category } = found[index - 1] ?? {}
          if (!tagging)
            return (
              <>
                <UiIcon icon="phosphor/plus" size={14} className="tw:text-icon" />
                <span className="tw:truncate">
                  {text
                    ? translate('breakdown.create-named', "Create element '%1'", [text])
                    : translate('breakdown.create', 'Create element')}
                </span>
              </>
            )
          return (
            <>
              <ColorSwatch color={category?.color} className="tw:mx-0.75" />
              <span className="tw:written tw:flex-1 tw:truncate">{listedName(tagging)}</span>
              <span className="tw:text-xs tw:text-faint-foreground">{category?.label}</span>
            </>
          )
        }}
      />
    </>
  )
})

/** Something that the scene needs without a word for it. */
export const AddTagging = view<{ sceneId: Id }>('production/add-tagging', ({ sceneId }, { translate }) => (
  <UiPopoverToggle
    flagKey={flagKey}
    className="tw:w-74 tw:overflow-hidden tw:p-0"
    trigger={
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/plus"
        className="tw:mt-1 tw:ml-4 tw:gap-2 tw:self-start"
        label={translate('breakdown.add-tagging', 'Add element')}
      />
    }
  >
    <TaggingSearch sceneId={sceneId} />
  </UiPopoverToggle>
))
