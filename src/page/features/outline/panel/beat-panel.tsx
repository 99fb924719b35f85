import type { Id } from '#domain/ids'
import { beatOrder, type StoryElementKind } from '#domain/outline'
import { event, type ViewContext, view } from '#page/core'
import { BlockFieldContainer, InlineFieldContainer } from '#page/editor'
import { ColorSwatch, LedgerLink, type MenuItem, UiAccountAvatar, UiDropdown, UiIcon } from '#page/kit'
import { shownStatuses } from '../../desk'
import { SceneRow } from '../../workspace'
import { BackButton } from '../back-button'
import { statusIcon } from '../board/beat-facts'
import { beatKeys } from '../card-keys'
import { beatMenuItems } from '../menu'
import { Fact, GroupTitle, PlainFact } from './parts'
import '../outline.css'

const Status = view<{ beatId: Id }>('outline/status', ({ beatId }, context) => {
  const { subscribe, translate } = context
  const statuses = shownStatuses(subscribe('project-statuses'), 'beat', translate)
  const key = subscribe('beat-status', beatId)
  const current = statuses.find((status) => status.key === key) ?? statuses[0]
  return (
    <UiDropdown
      align="end"
      disabled={!subscribe('can-edit-topic?')}
      icon={statusIcon(current?.icon)}
      label={current?.label}
      items={statuses.map(
        (status): MenuItem => ({
          label: status.label,
          icon: statusIcon(status.icon),
          checked: status === current,
          radio: true,
          event: event('set-beat-status', { beatId, status: status.key }),
        }),
      )}
    />
  )
})

/** Everybody who can be given a beat: the writer first. */
function people({ subscribe }: ViewContext): Id[] {
  const scriptId = subscribe('current-script-id')
  const own = subscribe('current-account')?.id
  const all = scriptId === undefined ? [] : subscribe('people-of-script', scriptId)
  return [...new Set([...(own ? [own] : []), ...all])]
}

const Assignees = view<{ beatId: Id }>('outline/assignees', ({ beatId }, context) => {
  const { subscribe, translate } = context
  const assignees = subscribe('paragraph-by-id', beatId)?.assignees ?? []
  const nameOf = (id: Id) => subscribe('account-by-id', id)?.name ?? ''
  return (
    <UiDropdown
      align="end"
      className="tw:max-w-full"
      disabled={!subscribe('can-edit-topic?')}
      label={assignees.length > 0 ? assignees.map(nameOf).join(', ') : translate('outline.nobody', 'Nobody')}
      items={people(context).map(
        (id): MenuItem => ({
          key: id,
          label: (
            <span className="tw:flex tw:items-center tw:gap-2">
              <UiAccountAvatar size="sm" account={subscribe('account-by-id', id) ?? { id }} />
              {nameOf(id)}
            </span>
          ),
          checked: assignees.includes(id),
          event: event('assign-beat', { beatId, accountId: id }),
        }),
      )}
    />
  )
})

/** Elements of the story that a beat refers to, and a way to more of them. */
const References = view<{ beatId: Id; kind: StoryElementKind; title: string; add: string }>(
  'outline/references',
  ({ beatId, kind, title, add }, context) => {
    const { subscribe, translate } = context
    if (subscribe('prose-edition?')) return null
    const references = subscribe('beat-references', beatId) ?? {}
    const elements = subscribe('story-elements', kind)
    const canEdit = subscribe('can-edit-topic?')
    return (
      <section aria-label={title}>
        <GroupTitle title={title}>
          {canEdit && (
            <UiDropdown
              align="end"
              size="xs"
              icon="phosphor/plus"
              iconSize={16}
              tooltip={add}
              items={[
                ...elements.map(
                  ({ id, name, color }): MenuItem => ({
                    key: id ?? name,
                    label: name,
                    written: true,
                    ...(color && { color }),
                    checked: id !== undefined && references[id] === true,
                    event: event('refer-to-element', { beatId, kind, name }),
                  }),
                ),
                elements.length > 0 && { separator: true },
                {
                  label: translate('outline.new-element', 'New...'),
                  icon: 'phosphor/plus',
                  event: event('name-story-element', { kind, beatId }),
                },
              ]}
            />
          )}
        </GroupTitle>
        {elements
          .filter(({ id }) => id !== undefined && references[id])
          .map(({ id, name, color, count }) => (
            <LedgerLink
              key={id}
              first={<ColorSwatch color={color ?? 'gray'} />}
              written={name}
              measure={count || ''}
              onClick={() => context.dispatch(event('open-story-element', { elementId: id }))}
            />
          ))}
      </section>
    )
  },
)

/** The beat's own note, and others that it refers to. */
const Notes = view<{ beatId: Id }>('outline/notes', ({ beatId }, { subscribe, dispatch, translate }) => {
  const title = translate('outline.notes', 'Notes')
  const references = subscribe('beat-references', beatId) ?? {}
  const own = subscribe('note-about', beatId)
  const others = subscribe('note-ids').filter((id) => id !== own)
  const nameOf = (id: Id) => subscribe('note-title', id) || translate('editor.untitled', 'Untitled')
  return (
    <section aria-label={title}>
      <GroupTitle title={title}>
        {subscribe('can-edit-topic?') && (
          <UiDropdown
            align="end"
            size="xs"
            icon="phosphor/plus"
            iconSize={16}
            tooltip={translate('outline.add-note', 'Add note')}
            items={[
              ...others.map(
                (id): MenuItem => ({
                  key: id,
                  label: nameOf(id),
                  written: true,
                  checked: references[id] === true,
                  event: event('toggle-beat-reference', { beatId, targetId: id }),
                }),
              ),
              !own && others.length > 0 && { separator: true },
              !own && {
                label: translate('outline.new-element', 'New...'),
                icon: 'phosphor/plus',
                event: event('open-note', { beatId }),
              },
            ]}
          />
        )}
      </GroupTitle>
      {[...(own ? [own] : []), ...others.filter((id) => references[id])].map((id) => (
        <LedgerLink
          key={id}
          first={<UiIcon icon="phosphor/note" size={14} />}
          written={nameOf(id)}
          onClick={() => dispatch(event('open-note', { noteId: id }))}
        />
      ))}
    </section>
  )
})

/** What there is to tell of one beat, in the columns of every list beside the page. */
export const BeatPanel = view<{ beatId: Id }>('outline/beat-panel', ({ beatId }, context) => {
  const { subscribe, translate } = context
  const canEdit = subscribe('can-edit-topic?')
  // On the board and in the treatment the beat is written where it stands.
  const writable = canEdit && subscribe('workspace-view') === 'script'
  const title = subscribe('paragraph-text', beatId, 'title')?.text.trim()
  const scenes = subscribe('beat-scenes', beatId)
  const shared = { paragraphId: beatId, orderPath: beatOrder }
  return (
    <section aria-label={translate('outline.beat', 'Beat')} className="beat-panel tw:h-full tw:overflow-y-auto tw:pb-6">
      <header className="tw:grid tw:grid-cols-[20px_minmax(0,1fr)_auto] tw:items-center tw:gap-x-3 tw:pr-3 tw:pl-4">
        <BackButton tooltip={translate('outline.back', 'Back to Contents')} event={event('open-beat-panel', {})} />
        {writable ? (
          <InlineFieldContainer
            {...shared}
            field="title"
            className="tw:written tw:text-base tw:leading-7"
            placeholder={translate('outline.title', 'Title')}
            keys={beatKeys(context, beatId, 'title')}
          />
        ) : (
          <h2 className="tw:written tw:truncate tw:text-base tw:leading-7">
            {title || translate('editor.untitled', 'Untitled')}
          </h2>
        )}
        <UiDropdown
          align="end"
          tooltip={translate('outline.more', 'More')}
          items={beatMenuItems({ read: subscribe, translate }, beatId) as MenuItem[]}
        />
      </header>
      {writable && (
        <div className="tw:pt-1 tw:pr-5 tw:pl-12">
          <BlockFieldContainer
            {...shared}
            className="beat-text"
            placeholder={translate('outline.what-happens', 'What happens?')}
            keys={beatKeys(context, beatId, 'content')}
          />
        </div>
      )}
      <dl className="tw:pt-2 tw:pr-5 tw:pb-2 tw:pl-12">
        <Fact label={translate('outline.status', 'Status')}>
          <Status beatId={beatId} />
        </Fact>
        <Fact label={translate('outline.assigned', 'Assigned to')}>
          <Assignees beatId={beatId} />
        </Fact>
        {!subscribe('prose-edition?') && (
          <PlainFact key={beatId} paragraphId={beatId} field="role" label={translate('outline.role', 'Structure')} />
        )}
      </dl>
      <References
        beatId={beatId}
        kind="characters"
        title={translate('elements.characters', 'Characters')}
        add={translate('outline.add-character', 'Add character')}
      />
      {scenes.length > 0 && (
        <section aria-label={translate('outline.scene-list', 'Scenes')}>
          <GroupTitle title={translate('outline.scene-list', 'Scenes')} />
          {scenes.map((id) => (
            <SceneRow key={id} id={id} />
          ))}
        </section>
      )}
      <References
        beatId={beatId}
        kind="storylines"
        title={translate('elements.storylines', 'Storylines')}
        add={translate('outline.add-storyline', 'Add storyline')}
      />
      <References
        beatId={beatId}
        kind="locations"
        title={translate('elements.locations', 'Locations')}
        add={translate('outline.add-location', 'Add location')}
      />
      <Notes beatId={beatId} />
      {subscribe('beat-in-stash?', beatId) && (
        <p className="tw:flex tw:items-center tw:gap-2 tw:pt-4 tw:pr-5 tw:pl-12 tw:text-xs tw:text-faint-foreground">
          <UiIcon icon="phosphor/stack" size={14} />
          {translate('outline.in-stash', 'Scenes of this beat lie in the stash.')}
        </p>
      )}
    </section>
  )
})
