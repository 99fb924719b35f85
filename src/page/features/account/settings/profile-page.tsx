/*
 * Builds the profile page: photo, name, address and language at the top, then recovered work, used
 * storage, and signing out or deleting the account. The page works out once whether the settings
 * are locked and hands that to the controls that change the account. Short edits happen in place,
 * while changing the address and deleting open dialogs that are mounted at the end and wait for
 * their form to say open. The sections on recovered work and storage fetch their own data and
 * vanish when there is none.
 */
import type { FormEvent } from 'react'
import { event, view } from '#page/core'
import {
  acceptedImageTypes,
  relativeTimePhrase,
  SettingsRow,
  UiAccountAvatar,
  UiAlert,
  UiFileButton,
  UiKitButton,
  UiSelect,
  UiTextField,
} from '#page/kit'
import { TeamAccountText } from '../views/team-account-text'
import { DeleteAccountDialog } from './delete-dialog'
import { EmailDialog } from './email-dialog'
import { LockBanner, useUnlocked } from './lock-banner'

/**
 * Changing and removing use the same event: with a file the picture is replaced, without one the
 * handler sends a request to remove it. Remove is shown if there is a picture.
 */
const Picture = view<{ locked: boolean }>('account/picture', ({ locked }, context) => {
  const { subscribe, dispatch, translate } = context
  const account = subscribe('current-account')
  // Named after the backend request, not after the event change-profile-image. It covers both
  // buttons, so a removal cannot start during an upload.
  const loading = subscribe('request-state', 'set-profile-image')?.loading
  return (
    <div className="tw:flex tw:items-center tw:gap-4">
      <UiAccountAvatar size="lg" account={account ?? {}} />
      <SettingsRow
        className="tw:flex-1"
        label={translate('profile.picture', 'Profile photo')}
        description={translate('profile.picture-hint', 'Help collaborators recognize you.')}
      >
        <UiFileButton
          accept={acceptedImageTypes}
          size="sm"
          disabled={locked}
          loading={loading}
          label={account?.image ? translate('profile.change', 'Change') : translate('profile.add-photo', 'Add photo')}
          onFile={(file) => dispatch(event('change-profile-image', { file }))}
        />
        {account?.image && (
          <UiKitButton
            variant="quiet"
            size="sm"
            disabled={locked || loading}
            label={translate('profile.remove', 'Remove')}
            event={event('change-profile-image', {})}
          />
        )}
      </SettingsRow>
    </div>
  )
})

/**
 * Switches between a plain row and an input, with the presence of the display-name form as the
 * switch. Edit fills the form with the current name; saving or cancelling clears it and brings the
 * row back.
 */
const DisplayName = view<{ locked: boolean }>('account/display-name', ({ locked }, context) => {
  const { subscribe, dispatch, translate } = context
  const own = subscribe('current-account')?.name ?? ''
  const form = subscribe('form-state', 'display-name') as { name?: string; error?: string } | undefined
  const label = translate('profile.name', 'Display name')
  // No form means that nobody is editing. An empty name inside an existing form is something else:
  // the input stays, and Save is disabled.
  if (!form)
    return (
      <SettingsRow label={label} description={own}>
        <UiKitButton
          id="profile-edit-name"
          variant="outline"
          size="sm"
          disabled={locked}
          label={translate('profile.edit', 'Edit')}
          event={event('fill-form', { form: 'display-name', values: { name: own } })}
        />
      </SettingsRow>
    )
  // Defined out here because the key handler below names its parameter event, which hides the
  // imported function of that name.
  const cancel = () => dispatch(event('clear-form', { form: 'display-name' }))
  const submit = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    // The unlocked time can run out while the name is being edited, so the lock is checked again
    // at submit. The typed name stays in the form and can be saved after unlocking.
    if (!locked) dispatch(event('save-display-name'))
  }
  return (
    <form className="tw:flex tw:items-end tw:gap-2 tw:py-1" onSubmit={submit}>
      <UiTextField
        id="profile-name"
        label={label}
        autoComplete="name"
        required
        autoFocus
        className="tw:flex-1"
        value={form.name ?? ''}
        error={form.error}
        onChange={(value) => dispatch(event('set-form-field', { form: 'display-name', field: 'name', value }))}
        onKeyDown={(event) => {
          if (event.key !== 'Escape') return
          // Escape belongs to the edit here. Without stopping it, a surrounding view that listens
          // for the key could act on it as well.
          event.preventDefault()
          event.stopPropagation()
          cancel()
        }}
      />
      <UiKitButton variant="outline" label={translate('profile.cancel', 'Cancel')} onClick={cancel} />
      <UiKitButton
        submit
        label={translate('profile.save', 'Save')}
        disabled={locked || !form.name?.trim()}
        loading={subscribe('request-state', 'update-profile')?.loading}
      />
    </form>
  )
})

/**
 * The values must stay within the two languages that the cast in the page's change handler
 * promises to set-interface-language.
 */
const languages = [
  { value: 'en', label: 'English' },
  { value: 'fr', label: 'Français' },
] as const

/** Text that its document could not take any more; nothing of it is shown as long as there is none. */
const KeptWork = view('account/kept-work', (_props, { subscribe, translate }) => {
  // An empty list stands for both no answer yet and nothing kept, so the section does not flash up
  // while loading.
  const { list = [] } = subscribe('recoveries') ?? {}
  if (!list.length) return null
  // Each row watches the request key made of recover-work and its own id, the same string the
  // handler sets, so opening one entry leaves the other buttons free.
  return (
    <section className="tw:border-t tw:border-border tw:pt-4">
      <h3 className="tw:font-semibold">{translate('profile.kept-work', 'Unsynced work that was kept')}</h3>
      {list.map(({ id, time, title }) => (
        <SettingsRow
          key={id}
          label={title || translate('profile.untitled', 'Untitled')}
          description={translate('profile.kept-ago', 'Written %1 ago', [
            relativeTimePhrase(time, { translate, threshold: 1 }),
          ])}
        >
          <UiKitButton
            variant="outline"
            size="sm"
            loading={subscribe('request-state', `recover-work ${id}`)?.loading}
            label={translate('profile.recover-work', 'Open as new script')}
            event={event('recover-work', { recoveryId: id })}
          />
        </SettingsRow>
      ))}
    </section>
  )
})

/**
 * Limits the list to the works where deleting gains the most; the total above it still counts them
 * all.
 */
const mostWorks = 5

/** What fills the room that an account has, the largest first: there is something to delete. */
const UploadRoom = view('account/upload-room', (_props, { subscribe, translate }) => {
  // The defaults make the section wait for the answer, as an empty list of works hides it whole.
  const { used = 0, room = 0, works = [] } = subscribe('upload-room') ?? {}
  if (works.length === 0) return null
  // Counts a megabyte as 1,000,000 bytes and rounds up, so a small file never shows as 0:
  // 2,300,000 bytes give 3 MB, and a single byte gives 1 MB. Rounded parts may therefore add up to
  // more than the rounded total.
  const megabytes = (bytes: number) =>
    translate('profile.megabytes', '%1 MB', [Math.ceil(bytes / 1e6).toLocaleString()])
  // Pictures and recordings count together for the order, though the row names them separately and
  // leaves out a part that is zero.
  const size = (work: (typeof works)[number]) => work.pictures + work.recordings
  // Copied before sorting, because sort changes its array in place and this one belongs to the
  // subscribed data. Sizes of 4, 9 and 1 come out as 9, 4, 1; works of equal size keep their
  // order.
  const largest = [...works].sort((one, other) => size(other) - size(one)).slice(0, mostWorks)
  return (
    <section className="tw:border-t tw:border-border tw:pt-4">
      <h3 className="tw:font-semibold">{translate('profile.upload-room', 'Pictures and recordings')}</h3>
      <p className="tw:text-muted-foreground">
        {translate('profile.room-used', '%1 of %2 are taken.', [megabytes(used), megabytes(room)])}
      </p>
      {largest.map(({ draftId, title, pictures, recordings }) => (
        <SettingsRow
          key={draftId}
          label={title || translate('profile.untitled', 'Untitled')}
          description={[
            pictures > 0 && translate('profile.pictures-take', 'Pictures and files: %1', [megabytes(pictures)]),
            recordings > 0 && translate('profile.recordings-take', 'Recordings: %1', [megabytes(recordings)]),
          ]
            .filter(Boolean)
            .join(' · ')}
        >
          <UiKitButton
            variant="outline"
            size="sm"
            label={translate('profile.open-work', 'Open')}
            event={event('switch-topic', { topic: ['drafts', draftId] })}
          />
        </SettingsRow>
      ))}
    </section>
  )
})

/** Who one is for others, and what one reads the application in. */
export const ProfilePage = view('account/profile-page', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const account = subscribe('current-account')
  // Without sign-in facts the time is undefined, which useUnlocked takes as 0, so the controls
  // start disabled. Signing out, recovering work and opening a work do not depend on the lock.
  const locked = !useUnlocked(subscribe('sign-in-facts')?.unlockedUntil)
  // The selected language is that of the account, else the locale of the environment, else
  // English. An account owned by a team cannot be deleted even when unlocked, and the row says
  // whom to ask, a teacher or a team admin. The address button merely sets open in its form,
  // whereas the delete button starts the review, which opens its dialog and loads the list
  // together.
  return (
    <div className="tw:flex tw:flex-col tw:gap-4">
      <p className="tw:text-muted-foreground">
        {translate('profile.visible', 'Your name, email, and photo are visible to collaborators.')}
      </p>
      {account?.ownerTeam && <UiAlert role="note" label={<TeamAccountText />} />}
      <LockBanner purpose="profile" />
      <section>
        <Picture locked={locked} />
        <DisplayName locked={locked} />
        <SettingsRow label={translate('profile.email', 'Email address')} description={account?.email}>
          <UiKitButton
            variant="outline"
            size="sm"
            disabled={locked}
            label={translate('profile.change', 'Change')}
            event={event('fill-form', { form: 'change-email', values: { open: true } })}
          />
        </SettingsRow>
        <SettingsRow label={translate('profile.language', 'Interface Language')} htmlFor="profile-language">
          <UiSelect
            id="profile-language"
            disabled={locked}
            value={account?.language ?? subscribe('env').locale ?? 'en'}
            options={languages}
            onChange={(language) => dispatch(event('set-interface-language', { language: language as 'en' | 'fr' }))}
            align="end"
          />
        </SettingsRow>
      </section>
      <KeptWork />
      <UploadRoom />
      <section className="tw:border-t tw:border-border tw:pt-4">
        <h3 className="tw:font-semibold">{translate('profile.account', 'Account')}</h3>
        <SettingsRow
          label={translate('profile.sign-out', 'Sign out')}
          description={translate('profile.sign-out-hint', 'Sign out on this device.')}
        >
          <UiKitButton
            variant="outline"
            size="sm"
            label={translate('profile.sign-out', 'Sign out')}
            // The list of pages has a button of the same words.
            aria-label={translate('profile.sign-out-hint', 'Sign out on this device.')}
            event={event('logout', { ask: true })}
          />
        </SettingsRow>
        <SettingsRow
          label={translate('profile.delete', 'Delete account')}
          description={
            account?.ownerTeam
              ? account.ownerTeam.classroom
                ? translate(
                    'profile.delete-of-classroom',
                    'Your account is owned by a classroom. Ask a teacher to release it before you can delete it.',
                  )
                : translate(
                    'profile.delete-owned',
                    'Your account is owned by a team. Ask a team admin to release it before you can delete it.',
                  )
              : translate('profile.delete-hint', 'Review what will be deleted before you confirm.')
          }
        >
          <UiKitButton
            variant="outline"
            size="sm"
            className="tw:text-destructive"
            disabled={locked || account?.ownerTeam !== undefined}
            label={translate('profile.delete-button', 'Delete account…')}
            event={event('review-account-deletion')}
          />
        </SettingsRow>
      </section>
      <EmailDialog />
      <DeleteAccountDialog />
    </div>
  )
})
