/*
 * Draws the window in which the files of a draft are sent out by email and followed up.
 * DistributionDialog picks one of the draft's distributions and shows it in Form while it has no
 * sending time, and in Detail once it has one. Form writes each edit to its own state and, through
 * 'write-mail', to the kept letters, so that an unfinished one can be taken up again. Detail
 * groups the links by address into readers, asks for them again while emails are still waiting,
 * and lets failed or unopened ones be sent again.
 */
import { useEffect, useRef, useState } from 'react'
import { versionOfPaper } from '#domain/reports/papers'
import { givenBoardName, type NamedBoard } from '#domain/schedule'
import { event, type ViewContext, view } from '#page/core'
import {
  type ContactChoice,
  cn,
  contactKey,
  formatShortDateTime,
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
  UiAccountAvatar,
  UiCollapsible,
  UiContactSelect,
  UiContactsList,
  UiIcon,
  UiKitButton,
  UiLoader,
  UiTextarea,
  UiTextField,
  UiWindowDialog,
} from '#page/kit'
import type { Distribution, DistributionLink } from '#protocol'
import { RemovalButton } from '../contacts'
import { boardTitle } from '../schedule'
import { sendAgainKey } from './events'
import { RecipientGroups } from './groups'
import { kindLabels, nameOf, namesOf, shortName } from './names'
import type { UnsentMail } from './types'

interface Props {
  distribution: Distribution
}

/**
 * Builds the subject that a letter starts with: the project's name, or the script's title if that
 * is missing or empty, then unit, paper and version. Parts that are empty fall out together with
 * their separator. A project 'Harbour' without a unit, a paper 'Plan' and the number 2 give
 * 'Harbour - Plan - Version 2'.
 */
function usualSubject(context: ViewContext, distribution: Distribution): string {
  const script = context.subscribe('current-script')
  const project = script?.projectId === undefined ? undefined : context.subscribe('project-by-id', script.projectId)
  const name = shortName(context, distribution)
  // While the list hasn't arrived nothing counts as sent earlier.
  const sent = context.subscribe('draft-distributions', distribution.draftId)?.distributions ?? []
  // What isn't of one shooting day is told apart by the day on which it was made.
  const earlier = sent.filter(
    (other) => other.sentAt && (distribution.date !== undefined || shortName(context, other) === name),
  )
  // A dated paper is compared with everything sent, any other only with those of the same short
  // name; unsent ones never raise the number. The number 1 gives false, which the filter at the
  // end drops.
  const number = versionOfPaper(distribution, earlier)
  const version = number > 1 && context.translate('distribution.version', 'Version %1', [number])
  // The unit is looked up only when the distribution lists other boards as well; with a missing or
  // empty list the subject does without it.
  const board = distribution.otherBoardIds?.length
    ? context.subscribe('document')?.paragraphs[distribution.boardId ?? '']
    : undefined
  const unit = board && givenBoardName(board as NamedBoard) && boardTitle(board as NamedBoard, context.translate)
  return [project?.name || script?.title, unit, name, version].filter(Boolean).join(' - ')
}

const Files = view<Props>('production/distribution-files', ({ distribution }, { translate }) => {
  // Both ids are those of links that open in a new tab. `changesId` is optional, and without it
  // there is just the one button.
  const { kind, previewId, changesId } = distribution
  const name = translate(`distribution.kind.${kind}`, kindLabels[kind])
  const button = (linkId: string, label: string) => (
    <UiKitButton
      variant="outline"
      size="sm"
      icon="phosphor/file-pdf"
      label={label}
      event={event('open-url', { url: `/distro/${linkId}`, target: '_blank' })}
    />
  )
  return (
    <div className="tw:flex tw:flex-wrap tw:gap-2">
      {button(previewId, name)}
      {changesId !== undefined && button(changesId, translate('distribution.with-changes', '%1 with Changes', [name]))}
    </div>
  )
})

/**
 * Draws a button for each distribution, bold once it is sent and italic before, when the time of
 * creation stands in for that of sending. A press dispatches 'select-distribution', which stores
 * the open id and fetches the links; the mark on the row comes back through `openId`.
 */
const List = view<{ all: readonly Distribution[]; openId: string | undefined }>(
  'production/distribution-list',
  ({ all, openId }, context) => {
    const { subscribe, dispatch } = context
    const row = (distribution: Distribution) => {
      // The sender's account may be unknown: the avatar then gets an empty object and the name
      // stays blank.
      const { id, sender, sentAt, createdAt } = distribution
      return (
        <li key={id}>
          <button
            type="button"
            aria-current={id === openId || undefined}
            className={cn(
              'tw:w-full tw:rounded-md tw:px-3 tw:py-2 tw:text-left tw:hover:bg-light-ui-off',
              id === openId && 'tw:bg-light-ui-off',
            )}
            onClick={() => dispatch(event('select-distribution', { distributionId: id }))}
          >
            <span className={cn('tw:block tw:text-pretty tw:wrap-anywhere', sentAt ? 'tw:font-semibold' : 'tw:italic')}>
              {nameOf(context, distribution)}
            </span>
            <span className="tw:flex tw:items-center tw:gap-2 tw:text-xs tw:text-faint-foreground">
              <UiAccountAvatar size="sm" account={subscribe('account-by-id', sender) ?? {}} />
              <span className="tw:flex-1 tw:truncate">{subscribe('account-by-id', sender)?.name}</span>
              {formatShortDateTime(sentAt ?? createdAt)}
            </span>
          </button>
        </li>
      )
    }
    return <ul className="tw:space-y-1">{all.map(row)}</ul>
  },
)

/**
 * Holds the letter of one unsent distribution. The dialog passes the distribution's id as key, so
 * choosing another one mounts a new form, and the starting values below are worked out afresh
 * instead of carrying over the previous letter.
 */
const Form = view<Props>('production/distribution-form', ({ distribution }, context) => {
  const { subscribe, dispatch, translate } = context
  const { id: distributionId } = distribution
  const begun = subscribe('unsent-mail', distributionId)
  // Later spreads win: the usual subject and the prepared changelog are only starting points, and
  // whatever was typed before replaces them, even a subject that was emptied. React uses this
  // value on the first render alone, so later changes to the distribution don't overwrite what is
  // being typed.
  const [mail, setMail] = useState<UnsentMail>({
    subject: usualSubject(context, distribution),
    ...(distribution.changelog !== undefined && { changelog: distribution.changelog }),
    ...begun,
  })
  const { subject = '', message = '', changelog, chosen = [] } = mail
  // Holds the newest letter between two renders, while `mail` stays as it was last drawn. Adding A
  // and then B to an empty selection in one go would end with B alone if both started from `mail`;
  // through the ref it ends with both.
  const latest = useRef(mail)
  // The ref has to change first, so that the next call builds on it; the state then redraws the
  // form. The event gets only the changed fields, because 'write-mail' merges them into the letter
  // it keeps.
  const write = (changes: UnsentMail) => {
    latest.current = { ...latest.current, ...changes }
    setMail(latest.current)
    dispatch(event('write-mail', { distributionId, changes }))
  }
  const [areGroupsOpen, setGroupsOpen] = useState(false)
  const projectId = subscribe('current-project-id')
  // Without an open project, or before the lists have arrived, both are empty, and the form is
  // drawn without waiting for them.
  const contacts = (projectId && subscribe('project-contacts', projectId)) || []
  const groups = (projectId && subscribe('project-groups', projectId)) || []
  // Affects only the sample text in the empty message field.
  const isScript = distribution.kind === 'script'
  // People and groups share one list and are told apart by `contactId` and `groupId`. A contact
  // without an email stays in it, with the field left off.
  const choices: ContactChoice[] = [
    ...contacts.map(({ id, name, email, description }) => ({
      contactId: id,
      name,
      ...(email && { email }),
      ...(description && { description }),
    })),
    ...groups.map(({ id, name, members }) => ({ groupId: id, name, members })),
  ]
  // "Select all" and pasted addresses come one by one, before anything is drawn again.
  const without = (entry: ContactChoice) =>
    (latest.current.chosen ?? []).filter((one) => contactKey(one) !== contactKey(entry))
  // An entry that is already chosen isn't doubled: the old one is taken out and the new one goes
  // to the end.
  const add = (entry: ContactChoice) => {
    // The entry from `choices` is preferred to the one passed in, so that the letter keeps its
    // full fields. A group's members matter most, since `told` below is worked out from them.
    const known = choices.find((choice) => contactKey(choice) === contactKey(entry)) ?? entry
    write({ chosen: [...without(entry), known] })
  }
  const remove = (entry: ContactChoice) => write({ chosen: without(entry) })
  // What the backend gets: a group goes by its id alone, without name or members, and a person by
  // email, with the name only if there is one.
  const recipients = chosen.map(({ groupId, email = '', name }) =>
    groupId === undefined ? { email, ...(name && { name }) } : { groupId },
  )
  // Papers whose day is gone from the schedule. The list is empty as long as the schedule, its
  // index or the sent distributions aren't loaded, and then neither the hint nor `endedIds`
  // appears.
  const ended = subscribe('papers-without-day')
  // The addresses that this letter reaches, in lower case. A chosen group counts through its
  // members, anybody else through their own email.
  const told = new Set(
    chosen.flatMap(({ email = '', members }) => (members ?? [{ email }]).map((one) => one.email?.toLowerCase())),
  )
  // Those who hold an ended paper and aren't reached by this letter: with holders A and B and only
  // A chosen, B is left. Someone with several such papers is named once. `heldBy` is compared as
  // it stands, so its addresses must already be in lower case.
  const untold = new Set(ended.flatMap(({ heldBy = [] }) => heldBy.filter((email) => !told.has(email))))
  // The changelog field depends on the text being defined, not on its content, so it stays when
  // somebody empties it. Sending needs a chosen entry and the right to edit. An emptied changelog
  // and an empty list of ended papers are left out of the request, while subject and message go
  // along even when empty.
  return (
    <div className="tw:grid tw:gap-4">
      <h3 className="tw:text-lg tw:font-semibold">{translate('distribution.new', 'New Distribution')}</h3>
      <Files distribution={distribution} />
      <UiTextField
        label={translate('distribution.subject', 'Email Subject')}
        maxLength={200}
        value={subject}
        onChange={(value) => write({ subject: String(value ?? '') })}
      />
      <div className="tw:grid tw:grid-cols-2 tw:gap-4 tw:phone:grid-cols-1">
        <UiTextarea
          label={translate('distribution.message', 'Message')}
          description={translate('distribution.message-hint', 'Please write your message to the recipients below.')}
          placeholder={
            isScript
              ? [
                  translate('distribution.example-revision', 'Blue Revision'),
                  '',
                  translate('distribution.example-night', 'Scene 12 now plays at night.'),
                  translate('distribution.example-ferry', 'The ferry is gone from scene 30.'),
                ].join('\n')
              : translate('distribution.message-example', 'Please review the attached distribution.')
          }
          className="tw:h-40"
          maxLength={10_000}
          value={message}
          onChange={(value) => write({ message: String(value ?? '') })}
        />
        <UiContactsList choices={choices} selection={chosen} onAdd={add} onRemove={remove} maxHeight={160} />
      </div>
      {changelog !== undefined && (
        <UiTextarea
          label={translate('distribution.changes', 'Changes')}
          description={translate(
            'distribution.changes-about',
            'Incomplete auto-generated changelog – please cross-check with script preview',
          )}
          className="tw:h-40"
          maxLength={100_000}
          value={changelog}
          onChange={(value) => write({ changelog: String(value ?? '') })}
        />
      )}
      <UiContactSelect
        choices={choices}
        selection={chosen}
        onAdd={add}
        onRemove={remove}
        inviteLabel={(text) => translate('distribution.add-recipient', 'Add recipient %1', [text])}
      />
      {chosen.some(({ groupId }) => groupId !== undefined) && (
        <p className="tw:text-muted-foreground">
          {translate(
            'distribution.group-hint',
            "Adding someone to this group later won't give them access to this distribution.",
          )}
        </p>
      )}
      {ended.length > 0 && (
        <p className="tw:text-muted-foreground">
          {translate('distribution.ended', 'Whoever has one of these is told that it is no longer in force: %1', [
            namesOf(context, ended),
          ])}
          {untold.size > 0 && (
            <span className="tw:block">
              {translate('distribution.untold', 'They have one and don’t get this email: %1', [[...untold].join(', ')])}
            </span>
          )}
        </p>
      )}
      <div className="tw:flex tw:justify-end tw:gap-2">
        <RemovalButton
          variant="quiet"
          label={translate('distribution.delete', 'Delete')}
          disabled={!subscribe('can-edit-topic?')}
          loading={subscribe('request-state', 'delete-distribution')?.loading}
          event={event('delete-distribution', { distributionId })}
        />
        <UiKitButton
          variant="primary"
          label={translate('distribution.send', 'Send Distribution')}
          disabled={chosen.length === 0 || !subscribe('can-edit-topic?')}
          loading={subscribe('request-state', 'send-distribution')?.loading}
          onClick={() =>
            dispatch(
              event('send-distribution', {
                distributionId,
                subject,
                message,
                ...(changelog && { changelog }),
                ...(ended.length > 0 && { endedIds: ended.map(({ id }) => id) }),
                recipients,
              }),
            )
          }
        />
      </div>
      {projectId !== undefined && (
        <UiCollapsible
          open={areGroupsOpen}
          onChange={setGroupsOpen}
          header={translate('distribution.groups', 'Groups')}
        >
          <RecipientGroups projectId={projectId} />
        </UiCollapsible>
      )}
    </div>
  )
})

/**
 * One address with what was sent to it, however many files or repeated emails that were.
 */
interface Reader {
  /**
   * Also the key of the table row, so it must be unique among the readers.
   */
  email: string
  /** Those that have arrived, or may still do so. */
  links: readonly DistributionLink[]
  /** What has become of the last email. */
  mail: DistributionLink['mail']
}

/**
 * Groups the links by address, in the order in which the addresses first appear. From A failed, B
 * waiting, A waiting come two readers: A with only its second link, and B with its one, both
 * waiting.
 */
const readersOf = (links: readonly DistributionLink[]): Reader[] =>
  [...new Set(links.map(({ email }) => email))].map((email) => {
    // Addresses are compared exactly, so two spellings of one address make two readers.
    const own = links.filter((link) => link.email === email)
    // `own` can't be empty, since the address was taken from these same links; hence the
    // assertion. The last link decides about `mail`, which relies on the links coming in the order
    // of sending. It is read from the unfiltered list, because a failed last email has to show
    // even though its link is left out.
    return { email, links: own.filter(({ mail }) => mail !== 'failed'), mail: own.at(-1)!.mail }
  })

/**
 * Serves a single row as well as all failed readers together. The request key is made of the
 * addresses, so each button shows only its own progress; the event must carry the same addresses
 * in the same order, or the loading state isn't found.
 */
const SendAgain = view<Props & { readers: readonly Reader[] }>(
  'production/send-distribution-again',
  ({ distribution: { id: distributionId }, readers }, { subscribe, translate }) => {
    const emails = readers.map(({ email }) => email)
    return (
      <UiKitButton
        variant="outline"
        size="sm"
        label={translate('distribution.again', 'Send again')}
        disabled={!subscribe('can-edit-topic?')}
        loading={subscribe('request-state', sendAgainKey(emails))?.loading}
        event={event('send-distribution-again', { distributionId, emails })}
      />
    )
  },
)

/** Each with a picture for every file that they were sent. */
const Readers = view<Props & { readers: readonly Reader[] }>(
  'production/distribution-readers',
  ({ distribution, readers }, { translate }) => (
    <Table>
      <TableHeader>
        <TableRow>
          <TableHead>{translate('contacts.email', 'Email')}</TableHead>
          <TableHead>{translate('distribution.downloaded', 'Downloaded')}</TableHead>
          <TableHead />
        </TableRow>
      </TableHeader>
      <TableBody>
        {readers.map((reader) => (
          <TableRow key={reader.email}>
            <TableCell>{reader.email}</TableCell>
            <TableCell className="tw:flex tw:gap-3">
              {reader.links.map(({ id, downloadedAt }) => (
                <span key={id} className={downloadedAt ? undefined : 'tw:text-faint-foreground'}>
                  <UiIcon icon="phosphor/file-pdf" className="tw:mr-1 tw:inline" />
                  {downloadedAt ? formatShortDateTime(downloadedAt) : '–'}
                </span>
              ))}
              {reader.mail === 'waiting' && translate('distribution.waits', 'On its way')}
              {reader.mail === 'failed' && translate('distribution.failed', 'Never arrived')}
            </TableCell>
            <TableCell className="tw:text-right">
              {reader.mail !== 'waiting' && !reader.links.some(({ downloadedAt }) => downloadedAt) && (
                <SendAgain distribution={distribution} readers={[reader]} />
              )}
            </TableCell>
          </TableRow>
        ))}
      </TableBody>
    </Table>
  ),
)

/** How often somebody who watches emails leave looks again. */
const watchPause = 3000

/**
 * Shows a distribution that has been sent. The counts are of people, not of files: somebody with
 * two links who downloaded one of them counts once as opened.
 */
const Detail = view<Props>('production/distribution-detail', ({ distribution }, { subscribe, dispatch, translate }) => {
  const { id, title, subject, message = '', changelog = '', sentAt } = distribution
  const [isOpen, setOpen] = useState(true)
  // Links made out to 'Preview' belong to no recipient and are taken out before anything is
  // counted. While the list is loading this stays undefined, which is not the same as a list
  // without recipients.
  const links = subscribe('distribution-links', id)?.links.filter(({ email }) => email !== 'Preview')
  const readers = readersOf(links ?? [])
  const waiting = readers.filter(({ mail }) => mail === 'waiting')
  // Looks again while somebody's email is waiting. Selecting the open distribution once more
  // forces a new fetch of its links, and the polling ends by itself when none is waiting any
  // longer.
  useEffect(() => {
    // The effect depends on the number, not on `waiting` itself: that is a new array on each
    // render and would restart the timer every time.
    if (waiting.length === 0) return undefined
    const timer = setInterval(() => dispatch(event('select-distribution', { distributionId: id })), watchPause)
    // A timer that outlived this view would go on selecting its own distribution and pull the
    // dialog back to it after another one was chosen.
    return () => clearInterval(timer)
  }, [waiting.length, dispatch, id])
  // Has to stay below the hooks, since React needs the same ones in the same order on every
  // render, loaded or not.
  if (!links) return <UiLoader />
  // One download is enough. A reader can be among both `opened` and `failed`, when an earlier
  // email was read and the last one failed.
  const opened = readers.filter((reader) => reader.links.some(({ downloadedAt }) => downloadedAt))
  const failed = readers.filter(({ mail }) => mail === 'failed')
  // A message or changelog of nothing but white space leaves its paragraph out, and an empty
  // subject gives way to the title.
  return (
    <div className="tw:grid tw:gap-4">
      <header className="tw:flex tw:justify-between tw:gap-4">
        <h3 className="tw:text-lg tw:font-semibold">{subject || title}</h3>
        <span className="tw:text-muted-foreground">{sentAt && formatShortDateTime(sentAt)}</span>
      </header>
      {message.trim() && <p className="tw:whitespace-pre-wrap">{message.trim()}</p>}
      {changelog.trim() && (
        <p className="tw:written tw:border-t tw:border-border tw:pt-4 tw:text-sm tw:whitespace-pre-wrap">
          {changelog.trim()}
        </p>
      )}
      <Files distribution={distribution} />
      <p>
        {readers.length === 1
          ? translate('distribution.recipient', '1 recipient')
          : translate('distribution.recipients', '%1 recipients', [readers.length])}
        {' · '}
        {translate('distribution.opened', '%1 opened', [opened.length])}
        {waiting.length > 0 && ` · ${translate('distribution.waiting', '%1 on their way', [waiting.length])}`}
      </p>
      {failed.length > 0 && (
        <p className="tw:flex tw:items-center tw:gap-3">
          {translate('distribution.never', 'These emails never arrived: %1', [failed.length])}
          <SendAgain distribution={distribution} readers={failed} />
        </p>
      )}
      <UiCollapsible open={isOpen} onChange={setOpen} header={translate('distribution.details', 'Details')}>
        <Readers distribution={distribution} readers={readers} />
      </UiCollapsible>
    </div>
  )
})

/** What was sent, who has opened it, and what is to be sent next. */
export const DistributionDialog = view('production/distribution-dialog', (_props, { subscribe, translate }) => {
  const draftId = subscribe('current-draft-id')
  // Undefined means that there is no draft or that its list hasn't arrived, and shows a loader at
  // the side; an empty list shows the text for none.
  const all = draftId === undefined ? undefined : subscribe('draft-distributions', draftId)?.distributions
  const openId = subscribe('open-distribution-id')
  // Falls back to the first entry when no id is set, as after a deletion, or when the id isn't in
  // the list.
  const open = all?.find(({ id }) => id === openId) ?? all?.[0]
  // Takes the place of an open form, which is unmounted; its letter isn't lost, since each edit
  // has already been kept through 'write-mail'.
  const isPreparing = subscribe('request-state', 'create-distribution')?.loading === true
  const none = <p className="tw:text-muted-foreground">{translate('distribution.none', 'No distributions yet')}</p>
  // A schedule has no button for a new distribution here, because 'create-distribution' makes a
  // paper of the kind 'script'. Those of a schedule begin with 'schedule-export-distribute'.
  return (
    <UiWindowDialog
      title={translate('distribution.title', 'Distribution')}
      tools={
        <>
          {subscribe('document-kind') !== 'schedule' && (
            <UiKitButton
              variant="outline"
              size="sm"
              label={translate('distribution.new', 'New Distribution')}
              disabled={!subscribe('can-edit-topic?')}
              loading={isPreparing}
              event={event('create-distribution')}
            />
          )}
          <UiKitButton
            variant="outline"
            size="sm"
            label={translate('distribution.reload', 'Reload')}
            event={event('reload-distributions')}
          />
        </>
      }
    >
      <div className="tw:flex tw:min-h-0 tw:flex-1">
        <nav className="tw:w-64 tw:shrink-0 tw:overflow-y-auto tw:px-3 tw:phone:hidden">
          {all ? all.length > 0 ? <List all={all} openId={open?.id} /> : none : <UiLoader />}
        </nav>
        <main className="tw:min-w-0 tw:flex-1 tw:overflow-y-auto tw:bg-container tw:p-6">
          {/* What is typed now is meant for the new one. */}
          {isPreparing ? (
            <UiLoader />
          ) : open ? (
            open.sentAt ? (
              <Detail key={open.id} distribution={open} />
            ) : (
              <Form key={open.id} distribution={open} />
            )
          ) : (
            all && none
          )}
        </main>
      </div>
    </UiWindowDialog>
  )
})
