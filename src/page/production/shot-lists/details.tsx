/*
 * Shows a shot in full: its images, written notes, cast, fixed choices, the paragraphs it covers
 * and the scene it belongs to. ShotDetails lays these parts out and hands each the shot's id;
 * every part subscribes to its own data, so none depends on what another has loaded. Changes leave
 * as events, while the written texts go through the editor's fields. With `isWide` the images get
 * three columns and the covered text is written out.
 */
import { wholePlainText } from '#domain/document'
import type { Id } from '#domain/ids'
import { pageLabel } from '#domain/layout'
import { shotAngles, shotById, shotTypes } from '#domain/shots'
import { event, view } from '#page/core'
import { atOnce, BlockFieldContainer, InlineFieldContainer } from '#page/editor'
import {
  acceptedImageTypes,
  cn,
  FileDropArea,
  UiCheckbox,
  UiDropdown,
  UiIcon,
  UiImageUpload,
  UiScriptImage,
  UiSelect,
} from '#page/kit'

interface ShotProps {
  shotId: Id
}

interface ShotTextProps extends ShotProps {
  field: 'title' | 'content' | 'movement' | 'equipment'
  label: string
  /** Where Enter and Tab lead. */
  next?: ShotTextProps['field']
  isLong?: boolean
  className?: string
}

/** One of a shot's texts, in which several people can write at once. */
export const ShotText = view<ShotTextProps>('production/shot-text', (props, context) => {
  const { shotId, field, label, next, isLong, className } = props
  const { subscribe } = context
  // The field needs the path to the shot as well as its id, both for editing and for moving the
  // focus. Without a path there is nothing to write in.
  const orderPath = subscribe('shot-order', shotId)
  if (!orderPath) return null
  const Field = isLong ? BlockFieldContainer : InlineFieldContainer
  // The next field belongs to the same shot, so the path stays and just the field changes. The
  // last field in the chain leads back to the place of writing.
  const leave = next
    ? event('focus-paragraph', { paragraphId: shotId, orderPath, field: next })
    : event('return-to-writing-place')
  // In a long text Enter has to stay free for new lines, so it takes Mod-Enter or Tab to leave. A
  // short text has one line, and there Enter leads on too.
  const leading = isLong ? ['Mod-Enter', 'Tab'] : ['Enter', 'S-Enter', 'Mod-Enter', 'Tab']
  return (
    <Field
      {...{ paragraphId: shotId, orderPath, field }}
      placeholder={label}
      readOnly={!subscribe('can-edit-topic?')}
      className={cn('tw:written tw:min-w-0 tw:text-sm', className)}
      keys={(name) => {
        // True is returned just for the keys that lead on; the others are left to the field.
        const leads = leading.includes(name)
        if (leads) atOnce(context, leave)
        return leads
      }}
    />
  )
})

const Images = view<ShotProps & { isWide: boolean }>('production/shot-images', ({ shotId, isWide }, context) => {
  const { subscribe, dispatch, translate } = context
  const scriptId = subscribe('current-script-id')
  // The fallbacks let the part show before the shot is known: it then counts as having no images.
  const { images = [], imageKey } = subscribe('paragraph-by-id', shotId) ?? {}
  const canEdit = subscribe('can-edit-topic?')
  const upload = translate('shots.upload', 'Upload image')
  // Shared by dropping and by choosing a file, so both ways end in the same event. Several files
  // dropped together give one event each.
  const take = (file: File) => dispatch(event('upload-shot-image', { shotId, file }))
  // With the right to edit, the upload area itself fills the empty place, so this text is for
  // readers alone.
  if (images.length === 0 && !canEdit)
    return <p className="tw:text-faint-foreground">{translate('shots.no-image-yet', 'No image yet')}</p>
  // An image is marked as the main one just where there are several to choose from; a single image
  // carries no mark even if its key is the main one. Without the right to edit, the images get
  // neither of their two events, and dropping is disabled.
  return (
    <FileDropArea disabled={!canEdit} onFiles={(files) => files.forEach(take)}>
      {(isOver) => (
        <div
          className={cn(
            'tw:grid tw:gap-2 tw:rounded-md',
            isWide ? 'tw:grid-cols-3' : 'tw:grid-cols-2',
            isOver && 'tw:outline-2 tw:outline-offset-4 tw:outline-primary',
          )}
        >
          {scriptId &&
            images.map((key) => (
              <UiScriptImage
                key={key}
                scriptId={scriptId}
                imageKey={key}
                main={images.length > 1 && key === imageKey}
                imageClassName="tw:aspect-video tw:object-cover tw:shadow-small"
                {...(canEdit && {
                  mainEvent: event('set-main-image', { entityId: shotId, imageId: key }),
                  removeEvent: event('remove-image', { entityId: shotId, imageId: key }),
                })}
              />
            ))}
          {canEdit && (
            <UiImageUpload
              aria-label={upload}
              accept={acceptedImageTypes}
              busy={subscribe('image-coming?', shotId)}
              onFile={take}
              className={cn(
                'tw:flex tw:cursor-pointer tw:items-center tw:justify-center tw:gap-2 tw:rounded-md tw:bg-light-ui-off tw:text-icon tw:hover:bg-ui-off',
                images.length === 0 ? 'tw:col-span-full tw:h-12' : 'tw:min-h-12',
              )}
            >
              <UiIcon icon="phosphor/upload-simple" />
              {images.length === 0 && <span className="tw:text-muted-foreground">{upload}</span>}
            </UiImageUpload>
          )}
        </div>
      )}
    </FileDropArea>
  )
})

const Cast = view<ShotProps>('production/shot-cast', ({ shotId }, { subscribe, dispatch, translate }) => {
  // Holds people who aren't in the shot as well, with `isIn` false: the list offers whom to tick,
  // and an empty one means that there is nobody to offer.
  const cast = subscribe('shot-cast', shotId)
  // A disabled fieldset disables the form controls inside it, so the boxes need no check of the
  // right to edit themselves.
  return (
    <fieldset disabled={!subscribe('can-edit-topic?')}>
      <legend className="tw:font-medium">{translate('shots.cast', 'Cast')}</legend>
      {cast.length === 0 && (
        <p className="tw:text-faint-foreground">{translate('shots.no-cast', 'No cast tagged in this scene')}</p>
      )}
      <div className="tw:max-h-50 tw:overflow-y-auto">
        {cast.map(({ id, name, isIn }) => (
          <UiCheckbox
            key={id}
            className="tw:min-h-6"
            checked={isIn}
            label={<span className="tw:written tw:text-sm">{name}</span>}
            onChange={(checked) => dispatch(event('set-in-shot', { shotId, castId: id, isIn: checked }))}
          />
        ))}
      </div>
    </fieldset>
  )
})

interface ChoiceProps extends ShotProps {
  field: 'shotType' | 'angle'
  label: string
  values: readonly string[]
}

/**
 * A select whose first entry stands for no choice. The field is empty in the document but has to
 * be some string in the select, so undefined becomes '' on the way in, and '' becomes undefined
 * again on the way out. Choosing "None" therefore clears the field and doesn't store a word.
 */
const Choice = view<ChoiceProps>('production/shot-choice', ({ shotId, field, label, values }, context) => {
  const { subscribe, dispatch, translate } = context
  const value = subscribe('paragraph-by-id', shotId)?.[field]
  // The other labels are translated by a key made from the value, with the value itself as the
  // fallback: a new value shows up readable before it has a translation.
  const none = translate('shots.none', 'None')
  return (
    <UiSelect
      size="sm"
      className="tw:w-full"
      aria-label={label}
      disabled={!subscribe('can-edit-topic?')}
      value={typeof value === 'string' ? value : ''}
      options={[
        { value: '', label: none },
        ...values.map((each) => ({ value: each, label: translate(`shots.value.${each}`, each) })),
      ]}
      onChange={(chosen) =>
        dispatch(event('set-shot-field', { shotId, field, value: String(chosen ?? '') || undefined }))
      }
    />
  )
})

/** What the shot covers, as far as it is still there. */
const Covered = view<ShotProps & { isWide: boolean }>('production/shot-covered', ({ shotId, isWide }, context) => {
  const { subscribe, translate } = context
  const document = subscribe('document')
  const shot = document && shotById(document, shotId)
  if (!shot || document.kind === 'schedule') return null
  // A shot keeps the ids of its paragraphs even when these are deleted. Such an id finds no
  // paragraph here, its text is undefined, and that is what marks it as removed; a paragraph that
  // is merely empty still counts as there.
  const lines = shot.paragraphIds.map((id) => {
    const paragraph = document.paragraphs[id]
    return { id, text: paragraph && wholePlainText(paragraph) }
  })
  // Beside the script its lines are marked on the page.
  const shown = isWide ? lines : lines.filter(({ text }) => text === undefined)
  return (
    shown.length > 0 && (
      <div className="tw:max-h-50 tw:overflow-y-auto tw:text-xs">
        {shown.map(({ id, text }) =>
          text === undefined ? (
            <p key={id} className="tw:text-muted-foreground tw:italic">
              {translate('shots.removed', 'Paragraph removed')}
            </p>
          ) : (
            <p key={id} className="tw:written tw:py-1">
              {text}
            </p>
          ),
        )}
      </div>
    )
  )
})

const Foot = view<ShotProps>('production/shot-foot', ({ shotId }, { subscribe, translate }) => {
  const { group, shot } = subscribe('numbered-shot', shotId) ?? {}
  const canEdit = subscribe('can-edit-topic?')
  // A value here means that the scene of the shot is no longer the one it was filed under, and the
  // menu then offers to update it.
  const hasMoved = subscribe('shot-scene-now', shotId) !== undefined
  const analysis = subscribe('paper-analysis')
  // The page is that of the first covered paragraph, also where the shot runs on to later pages.
  // Until the analysis of the paper is there, no page is shown.
  const page = analysis?.paragraphs.get(shot?.paragraphIds[0] ?? '')?.page
  // Just a scene can be gone to in the script. Other groups get plain text in place of the button,
  // and no page.
  const isInScript = group?.kind === 'scene'
  // Missing parts leave no dash behind: number 12 and name KITCHEN give "12 - KITCHEN", a name
  // alone stands by itself.
  const line = [group?.number, group?.name].filter(Boolean).join(' - ')
  return (
    <footer className="tw:flex tw:items-center tw:gap-2 tw:text-muted-foreground">
      {isInScript ? (
        <SceneLine sceneId={group.id} line={line} />
      ) : (
        <span className="tw:written tw:flex-1 tw:truncate tw:text-xs">{line}</span>
      )}
      {isInScript && analysis && page !== undefined && translate('breakdown.page', 'p.%1', [pageLabel(analysis, page)])}
      {canEdit && (
        <UiDropdown
          icon="phosphor/dots-three"
          caret={false}
          variant="quiet"
          size="sm"
          align="end"
          tooltip={translate('shots.more', 'More')}
          items={[
            hasMoved && {
              label: translate('shots.update-scene', 'Update scene'),
              icon: 'phosphor/arrows-clockwise',
              event: event('update-shot-scene', { shotId }),
            },
            {
              label: translate('shots.delete', 'Delete shot'),
              icon: 'phosphor/trash',
              destructive: true,
              event: event('delete-shot', { shotId }),
            },
          ]}
        />
      )}
    </footer>
  )
})

/**
 * Declared after the part that uses it, which works because components are rendered after the
 * whole module has run.
 */
const SceneLine = view<{ sceneId: Id; line: string }>('production/shot-context', ({ sceneId, line }, { dispatch }) => (
  <button
    type="button"
    className="tw:written tw:min-w-0 tw:flex-1 tw:truncate tw:text-left tw:text-xs tw:hover:text-foreground"
    onClick={() => {
      // The modal is closed first, so that the jump to the heading happens in the script and not
      // behind an open modal.
      dispatch(event('close-modal'))
      dispatch(event('go-to-heading', { paragraphId: sceneId }))
    }}
  >
    {line}
  </button>
))

/**
 * The ring is drawn around the wrapper and not the field, so `focus-within` is needed to show that
 * the field inside has the focus.
 */
const typed =
  'tw:min-w-0 tw:rounded-md tw:px-2.5 tw:py-1 tw:font-normal tw:inset-ring tw:inset-ring-input tw:focus-within:inset-ring-ring'

/** All that is known of a shot. */
export const ShotDetails = view<ShotProps & { isWide?: boolean }>(
  'production/shot-details',
  ({ shotId, isWide = false }, { translate }) => {
    // These four are used twice, as the visible word beside a field and as the field's own label
    // or placeholder, so both say the same in any language.
    const type = translate('shots.type', 'Type')
    const angle = translate('shots.angle', 'Angle')
    const movement = translate('shots.movement', 'Movement')
    const equipment = translate('shots.equipment', 'Equipment')
    // Enter or Tab leads through the texts in the order of their `next`: notes, movement,
    // equipment, then back to the place of writing. Whoever moves or adds a text here has to
    // adjust that chain too, as it doesn't follow from the layout.
    return (
      <div className="tw:grid tw:grid-cols-[minmax(0,1fr)] tw:gap-2">
        <Images shotId={shotId} isWide={isWide} />
        <ShotText
          shotId={shotId}
          field="content"
          label={translate('shots.notes', 'Notes')}
          next="movement"
          isLong
          className={cn('tw:whitespace-pre-wrap', isWide && 'tw:min-h-18')}
        />
        <Cast shotId={shotId} />
        <div className="tw:grid tw:grid-cols-[1fr_11rem] tw:items-center tw:gap-y-2 tw:font-medium">
          {type}
          <Choice shotId={shotId} field="shotType" label={type} values={shotTypes} />
          {angle}
          <Choice shotId={shotId} field="angle" label={angle} values={shotAngles} />
          {movement}
          <div className={typed}>
            <ShotText shotId={shotId} field="movement" label={movement} next="equipment" />
          </div>
          {equipment}
          <div className={typed}>
            <ShotText shotId={shotId} field="equipment" label={equipment} />
          </div>
        </div>
        <Covered shotId={shotId} isWide={isWide} />
        <Foot shotId={shotId} />
      </div>
    )
  },
)
