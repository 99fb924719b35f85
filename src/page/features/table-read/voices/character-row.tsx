/*
 * Draws one row of the cast, for a character or, without a role, for the narrator, with its voice,
 * a preview and a button to take the voice away. The row id ties it to the list around it: the
 * list uses it for selection and reads it from the element to learn where a voice was dropped. The
 * prefix in that id keeps a character called Narrator apart from the narrator itself, and lower
 * case makes Ines and INES the same row.
 */
import { event, view } from '#page/core'
import { Avatar, AvatarFallback, accountInitials, cn, colorValue, UiKitButton, UiPressable } from '#page/kit'
import type { Voice } from '#protocol'
import { PreviewButton } from './preview-button'
import type { VoiceRole } from './types'

/** Stands in lists beside the characters. */
export const narratorId = 'narrator'

/** How a row is known: characters by their names, since some have nothing else. */
export const rowIdOf = (role: VoiceRole | undefined): string =>
  role ? `character ${role.name.toLowerCase()}` : narratorId

interface CharacterRowProps {
  /** Without one it is the narrator. */
  role?: VoiceRole
  /** The voice that was chosen, and the one that is heard without a choice. */
  voice?: Voice
  usual?: Voice
  isSelected: boolean
  onSelect: () => void
}

/** Somebody who is heard: takes a voice that is dragged there. */
export const CharacterRow = view<CharacterRowProps>(
  'table-read/voices-character-row',
  (props, { subscribe, translate }) => {
    const { role, voice, usual, isSelected, onSelect } = props
    const name = role?.name ?? translate('table-read.narrator', 'Narrator')
    // The preview plays what would really be heard, so the usual voice steps in where none was
    // chosen.
    const heard = voice ?? usual
    const canEdit = subscribe('can-edit-topic?')
    // The order decides: a chosen voice comes first, then the note that a voice was lost, which
    // must not be hidden behind the default, then the default voice, and last the description of
    // the character.
    const about = voice
      ? voice.name
      : role?.isLost
        ? translate('voices.lost', 'Unavailable voice')
        : usual
          ? [translate('voices.default', 'Default voice'), usual.name].join(' · ')
          : role?.description
    // A lost voice can be unassigned, too, although there is no voice to show. The event carries
    // no voiceId, which is what takes the voice away, and for the narrator the name is undefined
    // as well. The attribute data-voice-role has to fit the rows setting of the drop area in the
    // list.
    return (
      <li
        data-voice-role={rowIdOf(role)}
        aria-label={name}
        className={cn(
          'tw:flex tw:items-center tw:gap-0.5 tw:rounded-lg tw:py-1.5 tw:pr-1 tw:pl-2 tw:hover:bg-light-ui-off',
          isSelected && 'tw:inset-ring-2 tw:inset-ring-mark',
          'tw:data-drop-here:bg-primary-wash tw:data-drop-here:outline-2 tw:data-drop-here:-outline-offset-2 tw:data-drop-here:outline-mark tw:data-drop-here:outline-dashed',
        )}
      >
        <UiPressable
          aria-pressed={isSelected}
          className="tw:flex tw:min-w-0 tw:flex-1 tw:items-center tw:gap-3"
          onClick={onSelect}
        >
          <Avatar size="default">
            <AvatarFallback
              style={
                role?.color ? { background: colorValue(role.color, 20), color: colorValue(role.color, 90) } : undefined
              }
            >
              {accountInitials({ name })}
            </AvatarFallback>
          </Avatar>
          <span className="tw:min-w-0">
            <span className={cn('tw:block tw:truncate', role ? 'tw:written' : 'tw:font-medium')}>{name}</span>
            <span
              className={cn(
                'tw:line-clamp-2 tw:text-xs',
                heard || role?.isLost ? 'tw:text-foreground' : 'tw:written tw:text-muted-foreground',
              )}
            >
              {about}
            </span>
          </span>
        </UiPressable>
        {heard && <PreviewButton voiceId={heard.voiceId} name={name} />}
        {(voice || role?.isLost) && canEdit && (
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/x"
            tooltip={translate('voices.unassign', 'Unassign voice')}
            event={event('assign-voice', { name: role?.name })}
          />
        )}
      </li>
    )
  },
)
