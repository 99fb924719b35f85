/*
 * Lists the alternates of one paragraph under a switch between their sets, and ends with a way to
 * get another one. The subscription gives the ids together with the session they belong to, and
 * that session decides the rest: with one, changed words can be marked and the assistant's row
 * closes the list; without one, the button for adding by hand does.
 */
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'
import { AiEditRow } from '../../assistant'
import { Alternate } from './alternate'
import { AlternateSets } from './alternate-sets'

/** The other wordings of a paragraph, to be written on and to be put into the script. */
export const AlternatesList = view<{ paragraphId: Id }>('alternates/alternates-list', (props, context) => {
  const { paragraphId } = props
  const { subscribe, translate, dispatch } = context
  const { ids, session } = subscribe('shown-alternates', paragraphId)
  const canEdit = subscribe('can-edit-topic?')
  // Marks need a session and last until the paragraph's flag is set, which a press on a marked
  // wording does.
  const isMarked = session !== undefined && !subscribe('ui-flag-open?', ['alternate-marks-hidden', paragraphId])
  const add = (
    <UiKitButton
      variant={ids.length ? 'quiet' : 'outline'}
      icon="phosphor/plus"
      label={translate('alternates.add', 'Add Alt')}
      // With a wording given it is the last one.
      onClick={() =>
        dispatch(
          event('alternate-create', {
            paragraphId,
            wording: subscribe('paragraph-by-id', paragraphId),
            focusNew: true,
          }),
        )
      }
    />
  )
  // The note about having no alts is left out within a session, even when its list is empty. The
  // session as key gives the assistant's row fresh state when the session changes.
  return (
    <div id="alts-container" className="tw:py-3">
      <AlternateSets {...{ paragraphId, isMarked }} />
      {ids.length === 0 && !session && (
        <p className="tw:px-2 tw:pb-3 tw:font-ui tw:text-sm tw:text-muted-foreground">
          {translate('alternates.none', 'This paragraph has no alts.')}
        </p>
      )}
      {ids.map((alternateId) => (
        <Alternate key={alternateId} {...{ paragraphId, alternateId, canEdit, session, isMarked }} />
      ))}
      {canEdit && !session && <div className="tw:px-2 tw:font-ui">{add}</div>}
      {canEdit && session && subscribe('ai-available?') && (
        <AiEditRow key={session} paragraphId={paragraphId} sessionKey={session} />
      )}
    </div>
  )
})
