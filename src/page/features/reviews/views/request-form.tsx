/*
 * Draws the form for asking somebody to review a script, with a summary of the script details that
 * go along. The form keeps no copy of its own: each edit is dispatched as a partial change to the
 * review-request state and comes back through the subscription. The send button therefore passes
 * no fields, and the request must already be complete in that state when it is pressed. Problems
 * arrive by two ways, as a fault on the request itself and as an error in the request-state of
 * create-review-request, and are merged into one message.
 */
import { documentTitle } from '#domain/document'
import { event, view } from '#page/core'
import { UiBadge, UiCheckbox, UiKitButton, UiRadioGroup, UiTextarea, UiTextField, UiToggleGroup } from '#page/kit'
import type { ReviewRequest } from '../types'

/** What the reader will be told of the script. */
const Information = view('reviews/information', (_props, { subscribe, translate }) => {
  // These details are read from the script, not from the request, so they can't be edited here;
  // the button opens the info page of the settings instead.
  const script = subscribe('current-script')
  if (!script) return null
  const { title, writtenBy, genre, logline } = script
  // A field counts as missing when it is undefined, empty or only spaces. Each test gives either
  // false or the translated field name, and the filter drops the false ones. With a title of two
  // spaces and an author set, this is ['title'] and the warning reads "No title set"; with both
  // blank it reads "No title, author set".
  const missing = [
    !title?.trim() && translate('reviews.title', 'title'),
    !writtenBy?.trim() && translate('reviews.author', 'author'),
  ].filter(Boolean)
  return (
    <section>
      <div className="tw:flex tw:items-start tw:justify-between tw:gap-4 tw:pb-1">
        <div>
          <h3 className="tw:font-medium">{translate('reviews.information', 'Screenplay Information')}</h3>
          <p className="tw:text-xs tw:text-faint-foreground">
            {translate('reviews.included', 'We will include the following information')}
          </p>
        </div>
        <UiKitButton
          variant="outline"
          label={translate('reviews.make-changes', 'Make changes')}
          event={event('open-settings', { page: 'info' })}
        />
      </div>
      {missing.length > 0 && (
        <p className="tw:text-warn">{translate('reviews.missing', 'No %1 set', [missing.join(', ')])}</p>
      )}
      <p>
        <span className="tw:written">{documentTitle(script, { translate })}</span>
        {writtenBy && ` ${translate('reviews.by', 'by %1', [writtenBy])}`}
        {genre && ` (${genre})`}
      </p>
      {logline && <p className="tw:written tw:text-xs tw:leading-5 tw:text-muted-foreground">{logline}</p>}
    </section>
  )
})

export const RequestForm = view('reviews/request-form', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const request = subscribe('review-request')
  // The form exists only as long as there is a request, so clearing that state takes the form
  // away.
  if (!request) return null
  const { scope, paragraphIds, shareMethod, name, email, watermark, previousReviewId, fault } = request
  // Each control sends just the field it changed. Sending the whole request from here instead
  // could write back older values of the other fields.
  const change = (fields: Partial<ReviewRequest>) => dispatch(event('set-review-request-field', fields))
  // Anything but 'email' is treated as a link, and the toggle's onChange does the same with the
  // value it gets, so shareMethod leaves that control as one of the two. The choice decides what
  // the name field asks for, whether an address is asked at all and what the send button says.
  const byMail = shareMethod === 'email'
  // An earlier review's id makes this a repeated request. The sharing method, name and address are
  // then not offered, and the button says "Send review request" even if shareMethod is 'link'.
  const asksAgain = previousReviewId !== undefined
  // There may be no entry for this request yet. The empty object then leaves both values
  // undefined: no error text and no loading state on the button.
  const { error, loading } = subscribe('request-state', 'create-review-request') ?? {}
  // At zero the label carries a badge instead of a number, but the option can still be chosen. The
  // badge turns to the error colour only once the request has the 'selection' fault.
  const count = paragraphIds.length
  // The request's own fault comes before a failed send: with fault 'email' and an error from an
  // earlier attempt, only the address message is shown. An error without a message of its own gets
  // the general text. The 'email' message is shown at the address field and is kept out of the
  // alert at the bottom, so it doesn't appear twice.
  const message =
    fault === 'email'
      ? translate('reviews.invalid-email', 'Invalid email address')
      : fault === 'selection'
        ? translate(
            'reviews.empty-selection',
            "Selection is currently empty. Choose 'Full Screenplay' or select the section you want to get feedback on.",
          )
        : error && (error.message ?? translate('reviews.not-created', 'Error creating review'))
  // Only the inner part scrolls. Its min-h-0 lets it shrink below the height of its content, which
  // keeps the footer with its buttons in view when the form is taller than the window allows.
  return (
    <div className="tw:flex tw:max-h-[calc(100dvh-140px)] tw:w-[450px] tw:max-w-full tw:flex-col">
      <div className="tw:flex tw:min-h-0 tw:flex-col tw:gap-4 tw:overflow-y-auto tw:p-4">
        {asksAgain && <UiBadge className="tw:self-start">{translate('reviews.again', 'Re-review')}</UiBadge>}
        <UiRadioGroup
          aria-label={translate('reviews.what', 'What to review')}
          value={scope}
          onChange={(value) => change({ scope: value as ReviewRequest['scope'] })}
          items={[
            { value: 'full', label: translate('reviews.full', 'Full screenplay') },
            {
              value: 'selection',
              label: (
                <>
                  {translate('reviews.selection', 'Selected paragraphs')}{' '}
                  {count > 0 ? (
                    `(${count})`
                  ) : (
                    <UiBadge className={fault === 'selection' ? 'tw:text-destructive' : undefined}>
                      {translate('reviews.selection-empty', 'Selection is currently empty')}
                    </UiBadge>
                  )}
                </>
              ),
            },
            { value: 'outline', label: translate('reviews.outline', 'Outline') },
          ]}
        />
        <Information />
        <UiTextarea
          label={translate('reviews.context', 'Context')}
          description={translate(
            'reviews.context-hint',
            'Add a message for reviewers so they know what they are about to read.',
          )}
          placeholder={translate(
            'reviews.context-example',
            'What will they read and what should they pay special attention to?',
          )}
          className="tw:written"
          rows={4}
          value={request.context ?? ''}
          onChange={(text) => change({ context: text })}
        />
        {!asksAgain && (
          <>
            <div className="tw:flex tw:items-center tw:justify-between">
              <span className="tw:font-medium">{translate('reviews.how', 'How to share?')}</span>
              <UiToggleGroup
                aria-label={translate('reviews.how', 'How to share?')}
                value={shareMethod}
                onChange={(value) => change({ shareMethod: value === 'email' ? 'email' : 'link' })}
                items={[
                  { value: 'link', label: translate('reviews.link', 'Sharing link') },
                  { value: 'email', label: translate('reviews.email', 'Email') },
                ]}
              />
            </div>
            <UiTextField
              label={
                byMail
                  ? translate('reviews.reader-name', "Reviewer's name")
                  : translate('reviews.name', 'Review name (e.g. First act, second draft)')
              }
              {...(!byMail && { description: translate('reviews.login', 'Reviewer must be logged in to comment') })}
              value={name ?? ''}
              onChange={(text) => change({ name: String(text ?? '') })}
            />
            {byMail && (
              <UiTextField
                type="email"
                label={translate('reviews.reader-email', "Reviewer's email address")}
                error={fault === 'email' ? message : undefined}
                value={email ?? ''}
                onChange={(text) => change({ email: String(text ?? '') })}
              />
            )}
          </>
        )}
        <UiCheckbox
          label={translate('reviews.watermark', 'Add watermark')}
          checked={watermark === true}
          onChange={(checked) => change({ watermark: checked })}
        />
        {message && fault !== 'email' && (
          <p id="reviews-error" role="alert" className="tw:text-destructive">
            {message}
          </p>
        )}
      </div>
      <footer className="tw:flex tw:justify-end tw:gap-2 tw:border-t tw:border-border tw:bg-light-ui-off/50 tw:px-4 tw:py-3">
        <UiKitButton
          variant="outline"
          label={translate('reviews.cancel', 'Cancel')}
          event={event('toggle-review-request-form', { open: false })}
        />
        <UiKitButton
          loading={loading}
          label={
            byMail || asksAgain
              ? translate('reviews.send', 'Send review request')
              : translate('reviews.create', 'Create review request')
          }
          event={event('send-review-request')}
        />
      </footer>
    </div>
  )
})
