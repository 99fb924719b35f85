/*
 * Shows the release notes in a dialog, with a checkbox for whether they open after updates.
 * ReleaseNotes picks the entries for the platform, Note draws one with the items meant for this
 * app, and Item offers a link or something to try. Nothing is kept here: the checkbox reads and
 * writes a user setting.
 */
import { event, saveSetting, setting, view } from '#page/core'
import {
  dayAt,
  formatDay,
  UiBadge,
  UiCheckbox,
  UiClosableTitle,
  UiDialogContent,
  UiIcon,
  UiKitButton,
  visibleFeedItems,
} from '#page/kit'
import { itemsOf, type ReleaseItem, type ReleaseNote, releaseNotes } from './notes'
import { isOlder } from './version'

const Item = view<{ item: ReleaseItem }>('news/item', ({ item }, { dispatch, translate }) => {
  const { title, description, action } = item
  // A string is an address to be opened; anything else is already an event and is dispatched as it
  // stands. The label follows the same distinction.
  const isAddress = typeof action === 'string'
  return (
    <li className="tw:text-muted-foreground">
      {title && <b className="tw:font-medium tw:text-foreground">{translate(...title)}: </b>}
      {translate(...description)}{' '}
      {action && (
        <UiKitButton
          variant="link"
          label={`${isAddress ? translate('news.more', 'Learn more') : translate('news.try', 'Try it')}...`}
          onClick={() => dispatch(isAddress ? event('open-url', { url: action }) : action)}
        />
      )}
    </li>
  )
})

const Note = view<{ note: ReleaseNote }>('news/note', ({ note }, { subscribe, translate, appId }) => {
  const { title = ['news.minor', 'Minor improvements'], tag, date, requiredVersion = '', isShort, unpublished } = note
  const { desktop, appName, version } = subscribe('env')
  // Only the desktop app can be too old, and only when the comparison says so outright; an
  // undecided result shows no warning.
  const isTooOld = desktop === true && isOlder(version, requiredVersion) === true
  // An outdated version is told once per note: a short note gets a badge in its header, a longer
  // one a sentence that also names the version in use. Items are keyed by the first part of their
  // description, which therefore has to differ within a note.
  return (
    <section className="tw:py-3">
      <header className="tw:flex tw:items-baseline tw:gap-2">
        <h3 className="tw:font-semibold">{translate(...title)}</h3>
        {tag && !isShort && <UiBadge color={tag.color}>{translate(...tag.label)}</UiBadge>}
        {unpublished && <UiBadge>{translate('news.unpublished', 'Unpublished')}</UiBadge>}
        {isTooOld && isShort && (
          <UiBadge>{translate('news.update', 'Update to version %1 or later', [requiredVersion])}</UiBadge>
        )}
        <small className="tw:ml-auto tw:text-xs tw:text-faint-foreground">{formatDay(dayAt(date))}</small>
      </header>
      {isTooOld && !isShort && (
        <p className="tw:py-1 tw:text-warn">
          {translate(
            'news.update-to-use',
            'Update %1 to version %2 or later to use these features. You are using version %3.',
            [appName, requiredVersion, version],
          )}
        </p>
      )}
      <ul className="tw:flex tw:flex-col tw:gap-1.5 tw:pt-1.5">
        {itemsOf(note, appId).map((item) => (
          <Item key={item.description[0]} item={item} />
        ))}
      </ul>
    </section>
  )
})

export const ReleaseNotes = view('news/release-notes', (_props, { subscribe, dispatch, translate, env }) => {
  // Anything but true counts as not hidden, so the box is ticked for someone who never chose.
  const hidden = subscribe('user-setting', setting('releaseNotesHidden')) === true
  const notes = visibleFeedItems({ entries: releaseNotes, ids: new Set() }, env.platform)
  // The box says 'show' while the setting says 'hidden', so the value is turned round both ways:
  // ticking it stores false. Notes are keyed by date, so two of them can't share one.
  return (
    <UiDialogContent
      header={
        <UiClosableTitle
          title={
            <span className="tw:flex tw:items-center tw:gap-2">
              {translate('news.title', "What's new?")} <UiIcon icon="phosphor/confetti" className="tw:text-icon" />
            </span>
          }
        />
      }
      width="form"
      footer={
        <>
          <UiCheckbox
            className="tw:mr-auto tw:w-auto tw:self-center"
            label={translate('news.after-updates', 'Show after updates')}
            checked={!hidden}
            onChange={(shown) => dispatch(saveSetting(setting('releaseNotesHidden'), !shown))}
          />
          {subscribe('env').clientConfig?.crashReport.enabled && (
            <UiKitButton
              variant="outline"
              label={translate('news.request', 'Request new Feature')}
              event={event('help/toggle', { view: 'feature-request' })}
            />
          )}
        </>
      }
    >
      <div className="tw:divide-y tw:divide-border">
        {notes.map((note) => (
          <Note key={note.date} note={note} />
        ))}
      </div>
    </UiDialogContent>
  )
})
