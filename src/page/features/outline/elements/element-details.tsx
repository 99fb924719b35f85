import { type ReactNode, useLayoutEffect } from 'react'
import type { OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import { elementOrder, type StoryElementKind } from '#domain/outline'
import { event, type ViewContext, view } from '#page/core'
import { atOnce, BlockFieldContainer, InlineFieldContainer, type TextKeys } from '#page/editor'
import { UiColorDot, UiDropdown, UiIcon, UiImageUpload, UiKitButton, UiScriptImage, UiSelect } from '#page/kit'
import { Fact, GroupTitle, PlainFact } from '../panel/parts'
import { ElementBeats } from './element-beats'
import { ElementHead, ElementName } from './element-head'
import type { SelectedElement } from './state'

const Pictures = view<{ elementId: Id }>('outline/pictures', ({ elementId }, context) => {
  const { subscribe, translate } = context
  const { images = [], imageKey } = subscribe('paragraph-by-id', elementId) ?? {}
  const scriptId = subscribe('current-script-id')
  const canEdit = subscribe('can-edit-topic?')
  return (
    <section aria-label={translate('elements.pictures', 'Pictures')}>
      <GroupTitle title={translate('elements.pictures', 'Pictures')} />
      <div className="tw:grid tw:grid-cols-2 tw:gap-2 tw:pr-5 tw:pl-12">
        {scriptId &&
          images.map((key) => (
            <UiScriptImage
              key={key}
              scriptId={scriptId}
              imageKey={key}
              main={key === imageKey}
              {...(canEdit && {
                mainEvent: event('set-main-image', { entityId: elementId, imageId: key }),
                removeEvent: event('remove-image', { entityId: elementId, imageId: key }),
              })}
            />
          ))}
        {canEdit && (
          <UiImageUpload
            aria-label={translate('elements.add-picture', 'Add a picture')}
            className="tw:grid tw:h-20 tw:place-items-center tw:rounded-md tw:border tw:border-dashed tw:border-input tw:text-icon"
            fileEvent={event('upload-entity-image', { entityId: elementId })}
          >
            <UiIcon icon="phosphor/image" />
          </UiImageUpload>
        )}
      </div>
    </section>
  )
})

/** The name and the description are one text to walk through. */
const keysTo =
  (
    context: ViewContext,
    place: { paragraphId: Id; orderPath: OrderPath; field?: 'title' },
    ...keys: string[]
  ): TextKeys =>
  (key) => {
    const leads = keys.includes(key)
    if (leads) atOnce(context, event('focus-paragraph', { ...place, offset: 'end' }))
    return leads
  }

const NameField = view<{ elementId: Id; kind: StoryElementKind }>('outline/name-field', (props, context) => {
  const { elementId: paragraphId, kind } = props
  const { system, subscribe, translate } = context
  const orderPath = elementOrder(kind)
  const isWritten = subscribe('field-focused?', paragraphId, 'title')
  const settle = () => {
    system.components.fields.flush()
    system.dispatch(event('settle-name', { elementId: paragraphId }))
  }
  // Half a name is none: what follows from it waits until the writer has left the field, or the page.
  useLayoutEffect(() => {
    if (!isWritten) return undefined
    settle()
    // Whoever only looks into another window comes back to the field.
    const leave = () => document.hasFocus() && settle()
    window.addEventListener('blur', leave, { capture: true })
    window.addEventListener('pagehide', settle, { capture: true })
    return () => {
      window.removeEventListener('blur', leave, { capture: true })
      window.removeEventListener('pagehide', settle, { capture: true })
      settle()
    }
  }, [isWritten])
  return (
    <InlineFieldContainer
      {...{ paragraphId, orderPath }}
      field="title"
      keys={keysTo(context, { paragraphId, orderPath }, 'Enter', 'Tab', 'ArrowDown')}
      className="tw:written tw:text-base tw:leading-7"
      placeholder={translate('outline.element-name', 'Name')}
    />
  )
})

const Described = view<{ elementId: Id; selected: SelectedElement; children: ReactNode }>(
  'outline/described',
  ({ elementId, selected, children }, context) => {
    const { subscribe, translate } = context
    const place = {
      paragraphId: elementId,
      orderPath: elementOrder(selected.kind),
      readOnly: !subscribe('can-edit-topic?'),
    }
    return (
      <>
        <div className="tw:pt-1 tw:pr-5 tw:pl-12">
          <BlockFieldContainer
            {...place}
            className="beat-text"
            keys={keysTo(context, { ...place, field: 'title' }, 'S-Tab')}
            placeholder={translate('elements.description', 'Description')}
          />
        </div>
        <dl className="tw:flex tw:flex-col tw:gap-1 tw:pt-2 tw:pr-5 tw:pb-2 tw:pl-12">
          {children}
          <PlainFact paragraphId={elementId} field="alias" label={translate('elements.alias', 'Alias')} />
          {selected.kind === 'characters' && (
            <PlainFact
              paragraphId={elementId}
              field="scriptName"
              label={translate('elements.script-name', 'Name in cues')}
            />
          )}
        </dl>
        <Pictures elementId={elementId} />
        <ElementBeats elementId={elementId} />
      </>
    )
  },
)

/** What is known of one element. Whom only the script names becomes an element with the first thing told. */
export const ElementDetails = view<{ selected: SelectedElement }>(
  'outline/element-details',
  ({ selected }, context) => {
    const { subscribe, dispatch, translate } = context
    const { kind, id } = selected
    const element = id ? subscribe('paragraph-by-id', id) : undefined
    const name = element?.title?.text ?? selected.name
    const canEdit = subscribe('can-edit-topic?')
    const tell = (fields: object) => dispatch(event('describe-element', { kind, name, fields }))
    const facts = (
      <>
        <Fact label={translate('color.label', 'Color')}>
          <UiColorDot color={element?.color} disabled={!canEdit} onChange={(color) => tell({ color })} />
        </Fact>
        {kind === 'characters' && (
          <Fact label={translate('elements.gender', 'Gender')}>
            <UiSelect
              aria-label={translate('elements.gender', 'Gender')}
              disabled={!canEdit}
              value={element?.gender ?? ''}
              options={[
                { value: '', label: translate('elements.gender-none', 'Not set') },
                { value: 'female', label: translate('elements.female', 'Female') },
                { value: 'male', label: translate('elements.male', 'Male') },
              ]}
              onChange={(gender) =>
                dispatch(event('set-character-gender', { name, gender: String(gender) || undefined }))
              }
            />
          </Fact>
        )}
      </>
    )
    return (
      <section aria-label={name} className="tw:h-full tw:overflow-y-auto tw:pb-6">
        <ElementHead
          element={{ name, count: 0, color: element?.color, imageKey: element?.imageKey, images: element?.images }}
        >
          {id && canEdit ? <NameField key={id} elementId={id} kind={kind} /> : <ElementName name={name} />}
          {id && canEdit && (
            <UiDropdown
              align="end"
              tooltip={translate('outline.more', 'More')}
              items={[
                {
                  label: translate('elements.delete', 'Delete'),
                  icon: 'phosphor/trash',
                  event: event('delete-story-element', { elementId: id }),
                },
              ]}
            />
          )}
        </ElementHead>
        {id && element ? (
          <Described key={id} elementId={id} selected={selected}>
            {facts}
          </Described>
        ) : (
          <dl className="tw:flex tw:flex-col tw:gap-1 tw:pt-2 tw:pr-5 tw:pb-2 tw:pl-12">
            {facts}
            {canEdit && (
              <UiKitButton
                variant="outline"
                size="sm"
                className="tw:mt-2 tw:self-start"
                label={translate('elements.describe', 'Describe')}
                event={event('write-description', { kind, name })}
              />
            )}
          </dl>
        )}
      </section>
    )
  },
)
