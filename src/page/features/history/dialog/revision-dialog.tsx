/*
 * Renders the modal in which a snapshot gets its name and, if wanted, its revision colour. The
 * form keeps no state of its own: it reads 'revision-choice' from the store, and a changed input
 * dispatches 'change-revision-choice' with just the fields it alters, after which the new choice
 * is rendered. Saving dispatches an event without a payload, so whatever is to be saved must
 * already be in that choice. RevisionPart covers the colour half and is mounted by the dialog
 * while the choice has isRevision set.
 */
import { revisionColors } from '#domain/document'
import { event, view } from '#page/core'
import {
  ColorSwatch,
  colorLabel,
  InfoHint,
  modalTitleId,
  UiCheckbox,
  UiColorPalette,
  UiDialogContent,
  UiDropdown,
  UiTextField,
} from '#page/kit'
import { useReturnToText } from '../../workspace'

/**
 * The label wins over the name of the colour. The fallback uses ??, so an empty label stays empty
 * and just a missing one is replaced by colorLabel. With neither label nor colour the tag is
 * blank.
 */
const Tag = ({ color, label }: { color: string | undefined; label: string | undefined }) => (
  <b className="tw:inline-flex tw:items-center tw:gap-1.5 tw:font-medium tw:text-foreground">
    {color && <ColorSwatch color={color} />}
    {label ?? (color && colorLabel(color))}
  </b>
)

/** As which revision a version is filed, and what is written from then on. */
const RevisionPart = view('history/revision-part', (_props, { subscribe, dispatch, translate }) => {
  // The non-null assertion rests on the parent: RevisionDialog returns early without a choice and
  // mounts this part only when that same choice has isRevision. Mounted anywhere else, it would
  // throw on destructuring an undefined choice.
  const { before, color, label, nextColor, nextLabel } = subscribe('revision-choice')!
  // The entries decide which control is offered. With at least one entry the tag becomes a
  // dropdown of them; with none the tag is plain text and the palette of revisionColors appears
  // below it. The two are never shown together.
  const entries = subscribe('revision-entries')
  // One pick sends the entry's id, colour and label in a single event, so the three cannot drift
  // apart in the choice. The palette further down sends a colour alone, as there is no entry to
  // refer to.
  const choices = entries.map((entry) => ({
    label: entry.label,
    color: entry.color,
    event: event('change-revision-choice', { revisionEntryId: entry.id, color: entry.color, label: entry.label }),
  }))
  // Judged by the state before editing, not by the colour picked in the form, so the sentence
  // stays the same while the user tries colours. A version that was already filed also gets no
  // line about the next revision.
  const isFiled = before.revisionColor !== undefined
  return (
    <div className="tw:ml-6 tw:flex tw:flex-col tw:gap-2 tw:text-muted-foreground">
      <p className="tw:flex tw:items-center tw:gap-1.5">
        {isFiled
          ? translate('revision.is-filed', 'This snapshot is filed as')
          : translate('revision.will-file', 'This will file the snapshot as')}
        {choices.length > 0 ? (
          <UiDropdown variant="outline" label={<Tag color={color} label={label} />} items={choices} />
        ) : (
          <Tag color={color} label={label} />
        )}
      </p>
      {!isFiled && nextColor && (
        <p className="tw:flex tw:items-center tw:gap-1.5">
          {translate('revision.next', 'And start working on the next revision:')}
          <Tag color={nextColor} label={nextLabel} />
        </p>
      )}
      {choices.length === 0 && (
        <UiColorPalette
          color={color}
          colors={revisionColors}
          showNone={false}
          onChange={(next) => dispatch(event('change-revision-choice', { color: next }))}
        />
      )}
    </div>
  )
})

/** A name for a version, its revision, and whether changes are marked from there. */
export const RevisionDialog = view('history/revision-dialog', (_props, context) => {
  // The whole context is kept because subscribe is called again inside the markup, for the loading
  // state of the Save button and for the wording of the colour hint.
  const { subscribe, dispatch, translate } = context
  // As a hook this has to run before the early return below, since React needs the same hooks in
  // the same order on each render.
  useReturnToText()
  const choice = subscribe('revision-choice')
  // Without a choice there is nothing to edit, so the dialog renders nothing rather than an empty
  // form.
  if (!choice) return null
  // Ticking the revision box on a new snapshot also turns markChanges on; unticking it leaves
  // markChanges as it is. keepMarks is shown inverted: the box "Mark new changes only" is ticked
  // when keepMarks is false. An undefined lockPages means that locking is not on offer, which
  // differs from false, where the box is shown unticked.
  const { before, isNew, isRevision, anyRevision, tracksChanges, markChanges, keepMarks, lockPages } = choice
  // The colour is looked at before the description. A snapshot with colour blue and a description
  // reads "Change Revision", one with a description alone "Change Snapshot", and one with neither,
  // such as an autosave, "Take a Snapshot". An empty description counts as none.
  const title = before.revisionColor
    ? translate('revision.change', 'Change Revision')
    : before.description
      ? translate('revision.change-snapshot', 'Change Snapshot')
      : translate('revision.take', 'Take a Snapshot')
  // Also taken from the earlier state, so the label does not change under the user's hand when the
  // box is ticked. A snapshot without a colour reads "Advance" if anyRevision is set and "Enable"
  // otherwise.
  const checkbox = before.revisionColor
    ? translate('revision.color', 'Revision color')
    : anyRevision
      ? translate('revision.advance', 'Advance Revision color')
      : translate('revision.enable', 'Enable Revision Mode')
  // Shared by the Save button and the Enter key, so both take the same path.
  const save = () => dispatch(event('save-revision-choice'))
  return (
    <UiDialogContent
      title={title}
      titleId={modalTitleId}
      description={
        before.description
          ? translate('revision.edit-text', 'Edit the current snapshot description and details')
          : translate('revision.take-text', 'Capture and file the current state of the document')
      }
      width="form"
      bodyClassName="tw:flex tw:flex-col tw:gap-4"
      buttons={[
        { variant: 'outline', label: translate('dialog.cancel', 'Cancel'), event: event('close-revision-dialog') },
        {
          label: translate('dialog.save', 'Save'),
          loading: subscribe('request-state', 'save-snapshot')?.loading,
          onClick: save,
        },
      ]}
    >
      <UiTextField
        id="revision-config-description-input"
        label={translate('revision.file-as', 'File this draft as...')}
        description={translate('revision.file-hint', 'What changes are currently being filed?')}
        placeholder={translate('revision.example', 'Second Draft, Dialogue edits...')}
        value={choice.description ?? ''}
        autoFocus
        onChange={(description) =>
          dispatch(event('change-revision-choice', { description: String(description ?? '') }))
        }
        onKeyDown={(event) => {
          // Enter also confirms a candidate in an input method editor; without the isComposing
          // check that keystroke would save a half-typed name. The parameter hides the imported
          // event creator inside this handler, which is why save is built outside it.
          if (event.key === 'Enter' && !event.nativeEvent.isComposing) save()
        }}
      />
      <div className="tw:flex tw:items-center tw:gap-2">
        <UiCheckbox
          id="revision-config-colored-revision"
          label={checkbox}
          checked={isRevision}
          // A revision is what changes from here on.
          onChange={(checked) =>
            dispatch(
              event('change-revision-choice', { isRevision: checked, ...(checked && isNew && { markChanges: true }) }),
            )
          }
        />
        <InfoHint
          text={
            subscribe('prose-edition?')
              ? translate(
                  'revision.hint-prose',
                  'Activate to assign this snapshot a revision color, for colored revision history.',
                )
              : translate('revision.hint', 'Activate to assign this snapshot a revision color, for colored pages.')
          }
        />
      </div>
      {isRevision && <RevisionPart />}
      {isRevision && lockPages !== undefined && (
        <div className="tw:flex tw:items-center tw:gap-2">
          <UiCheckbox
            id="revision-config-lock-pages"
            label={translate('revision.lock-pages', 'Lock pages')}
            checked={lockPages}
            onChange={(checked) => dispatch(event('change-revision-choice', { lockPages: checked }))}
          />
          <InfoHint
            text={translate(
              'revision.lock-pages-hint',
              'Pages keep their numbers, so that revised pages fit into the script that everybody has.',
            )}
          />
        </div>
      )}
      {isNew && (
        <UiCheckbox
          id="revision-config-track"
          label={
            tracksChanges
              ? translate('revision.tracking', 'Change tracking')
              : translate('revision.start-marking', 'Start marking changes')
          }
          checked={markChanges}
          onChange={(checked) => dispatch(event('change-revision-choice', { markChanges: checked }))}
        />
      )}
      {isNew && markChanges && tracksChanges && (
        <div className="tw:ml-6 tw:flex tw:items-center tw:gap-2">
          <UiCheckbox
            label={translate('revision.new-only', 'Mark new changes only')}
            checked={!keepMarks}
            onChange={(checked) => dispatch(event('change-revision-choice', { keepMarks: !checked }))}
          />
          <InfoHint text={translate('revision.new-only-hint', 'Turn off to keep marking current changes')} />
        </div>
      )}
    </UiDialogContent>
  )
})
