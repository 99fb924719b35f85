/*
 * Draws the menu of actions for one tagging, given only its id. The view reads the tagging's
 * category and its first place from subscriptions, and each item sends an event; nothing is
 * changed here directly. The whole menu is disabled for those who cannot edit.
 */
import type { Id } from '#domain/ids'
import { event, type ViewContext, view } from '#page/core'
import { coloredMenuItems, type MenuItem, UiDropdown } from '#page/kit'

/** The categories that some taggings could go to. */
const otherCategories = ({ subscribe }: ViewContext, taggingIds: readonly Id[], current: Id | undefined): MenuItem[] =>
  coloredMenuItems(subscribe('offered-breakdown-tags'), current, (categoryId) =>
    event('change-tagging-category', { taggingIds, categoryId }),
  )

/** What can be done with one thing, wherever it is shown. */
export const TaggingActions = view<{ taggingId: Id; id?: string }>(
  'production/tagging-actions',
  ({ taggingId, id }, context) => {
    const { subscribe, translate } = context
    // The event takes a list of taggings, so the single one is wrapped. A tagging that is gone has
    // no category, and then no current one is handed to the menu.
    const categories = otherCategories(context, [taggingId], subscribe('tagging-by-id', taggingId)?.category)
    // The first place in the script goes along with the merge event, so that elements of the same
    // scene can be told apart. It is undefined for a tagging whose words stand nowhere.
    const paragraphId = subscribe('breakdown')?.places.get(taggingId)?.occurrences[0]?.paragraphId
    return (
      <UiDropdown
        {...(id && { id })}
        align="end"
        tooltip={translate('breakdown.actions', 'Element actions')}
        disabled={!subscribe('can-edit-topic?')}
        // What is renamed has the keyboard.
        finalFocus={false}
        items={[
          {
            label: translate('breakdown.change-category', 'Change category'),
            icon: 'phosphor/tag',
            disabled: categories.length === 0,
            items: categories,
          },
          {
            label: translate('breakdown.merge-into', 'Merge into another element'),
            icon: 'phosphor/git-merge',
            event: event('open-merge-taggings', { taggingId, paragraphId }),
          },
          {
            label: translate('breakdown.rename', 'Rename'),
            icon: 'phosphor/pencil-simple',
            event: event('rename-tagging', { taggingId }),
          },
          {
            label: translate('breakdown.remove', 'Remove element'),
            icon: 'phosphor/trash',
            event: event('remove-tagging', { taggingId }),
          },
        ]}
      />
    )
  },
)
