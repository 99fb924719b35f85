import { useState } from 'react'
import { event, type ViewContext, view } from '#page/core'
import {
  type ContactChoice,
  cn,
  contactKey,
  formatDateMedium,
  formatShortDateTime,
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
  UiAccountAvatar,
  UiContactSelect,
  UiContactsList,
  UiIcon,
  UiKitButton,
  UiLoader,
  UiTextarea,
  UiTextField,
  UiWindowDialog,
} from '#page/kit'
import type { Distribution, DistributionKind } from '#protocol'
import { Groups } from './groups'

interface Props {
  distribution: Distribution
}

const kindLabels: Readonly<Record<DistributionKind, string>> = {
  script: 'Script',
  sides: 'Scene Sides',
  'call-sheet': 'Call Sheet',
  oneliner: 'One Line Schedule',
  'shot-list': 'Shot List',
  storyboard: 'Storyboard',
}

/** Whose it is, what, and of which day. */
function usualSubject({ subscribe, translate }: ViewContext, { kind, date, createdAt }: Distribution): string {
  const script = subscribe('current-script')
  const project = script?.projectId === undefined ? undefined : subscribe('project-by-id', script.projectId)
  const label = translate(`distribution.kind.${kind}`, kindLabels[kind])
  const day = formatDateMedium(date === undefined ? createdAt : new Date(`${date}T12:00`))
  return [project?.name || script?.title, label, day].filter(Boolean).join(' - ')
}

const FileButton = view<Props>('production/distribution-file', ({ distribution }, { dispatch }) => (
  <UiKitButton
    className="tw:max-w-full tw:justify-self-start"
    variant="outline"
    size="sm"
    icon="phosphor/file-pdf"
    label={distribution.title}
    onClick={() => dispatch(event('open-url', { url: `/distro/${distribution.previewId}`, target: '_blank' }))}
  />
))

const List = view<{ all: readonly Distribution[]; openId: string | undefined }>(
  'production/distribution-list',
  ({ all, openId }, { subscribe, dispatch }) => (
    <ul className="tw:grid tw:gap-1">
      {all.map(({ id, title, sender, sentAt, createdAt }) => (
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
            <span className={cn('tw:block tw:truncate', sentAt ? 'tw:font-semibold' : 'tw:italic')}>{title}</span>
            <span className="tw:flex tw:items-center tw:gap-2 tw:text-xs tw:text-faint-foreground">
              <UiAccountAvatar size="sm" account={subscribe('account-by-id', sender) ?? {}} />
              {formatShortDateTime(sentAt ?? createdAt)}
            </span>
          </button>
        </li>
      ))}
    </ul>
  ),
)

const Form = view<Props>('production/distribution-form', ({ distribution }, context) => {
  const { subscribe, dispatch, translate } = context
  const { id: distributionId } = distribution
  const [subject, setSubject] = useState(usualSubject(context, distribution))
  const [message, setMessage] = useState('')
  const [chosen, setChosen] = useState<readonly ContactChoice[]>([])
  const projectId = subscribe('current-project-id')
  const contacts = (projectId && subscribe('project-contacts', projectId)) || []
  const groups = (projectId && subscribe('project-groups', projectId)?.groups) || []
  const choices: ContactChoice[] = [
    ...contacts.map(({ id, name, email, description }) => ({
      contactId: id,
      name,
      ...(email && { email }),
      ...(description && { description }),
    })),
    ...groups.map(({ id, name, members }) => ({ groupId: id, name, members })),
  ]
  const add = (entry: ContactChoice) => {
    const key = contactKey(entry)
    const known = choices.find((choice) => contactKey(choice) === key) ?? entry
    setChosen([...chosen.filter((one) => contactKey(one) !== key), known])
  }
  const remove = (entry: ContactChoice) => setChosen(chosen.filter((one) => contactKey(one) !== contactKey(entry)))
  const recipients = chosen.map(({ groupId, email = '', name }) =>
    groupId === undefined ? { email, ...(name && { name }) } : { groupId },
  )
  return (
    <div className="tw:grid tw:gap-4">
      <h3 className="tw:text-lg tw:font-semibold">{translate('distribution.new', 'New Distribution')}</h3>
      <FileButton distribution={distribution} />
      <UiTextField
        label={translate('distribution.subject', 'Email Subject')}
        maxLength={200}
        value={subject}
        onChange={(value) => setSubject(String(value ?? ''))}
      />
      <div className="tw:grid tw:grid-cols-2 tw:gap-4 tw:phone:grid-cols-1">
        <UiTextarea
          label={translate('distribution.message', 'Message')}
          description={translate('distribution.message-hint', 'Please write your message to the recipients below.')}
          placeholder={translate('distribution.message-example', 'Please review the attached distribution.')}
          className="tw:h-40"
          maxLength={10_000}
          value={message}
          onChange={(value) => setMessage(String(value ?? ''))}
        />
        <UiContactsList choices={choices} selection={chosen} onAdd={add} onRemove={remove} maxHeight={160} />
      </div>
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
      <UiKitButton
        className="tw:justify-self-end"
        variant="primary"
        label={translate('distribution.send', 'Send Distribution')}
        disabled={chosen.length === 0 || !subscribe('can-edit-topic?')}
        loading={subscribe('request-state', 'send-distribution')?.loading}
        onClick={() => dispatch(event('send-distribution', { distributionId, subject, message, recipients }))}
      />
      {projectId !== undefined && <Groups projectId={projectId} groups={groups} />}
    </div>
  )
})

const Detail = view<Props>('production/distribution-detail', ({ distribution }, { subscribe, translate }) => {
  const { id, title, subject, message = '', sentAt } = distribution
  const links = subscribe('distribution-links', id)?.links.filter(({ email }) => email !== 'Preview')
  if (!links) return <UiLoader />
  const emails = [...new Set(links.map(({ email }) => email))]
  const opened = new Map(links.flatMap(({ email, downloadedAt }) => (downloadedAt ? [[email, downloadedAt]] : [])))
  return (
    <div className="tw:grid tw:gap-4">
      <header className="tw:flex tw:justify-between tw:gap-4">
        <h3 className="tw:text-lg tw:font-semibold">{subject || title}</h3>
        <span className="tw:text-muted-foreground">{sentAt && formatShortDateTime(sentAt)}</span>
      </header>
      {message.trim() && <p className="tw:whitespace-pre-wrap">{message.trim()}</p>}
      <FileButton distribution={distribution} />
      <p>
        {translate('distribution.recipients', '%1 recipients', [emails.length])}
        {' · '}
        {translate('distribution.opened', '%1 opened', [opened.size])}
      </p>
      <Table>
        <TableHeader>
          <TableRow>
            <TableHead>{translate('contacts.email', 'Email')}</TableHead>
            <TableHead>{translate('distribution.downloaded', 'Downloaded')}</TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          {emails.map((email) => (
            <TableRow key={email}>
              <TableCell>{email}</TableCell>
              <TableCell className={opened.has(email) ? undefined : 'tw:text-faint-foreground'}>
                <UiIcon icon="phosphor/file-pdf" className="tw:mr-2 tw:inline" />
                {opened.has(email) ? formatShortDateTime(opened.get(email)!) : '–'}
              </TableCell>
            </TableRow>
          ))}
        </TableBody>
      </Table>
    </div>
  )
})

/** What was sent, who has opened it, and what is to be sent next. */
export const DistributionDialog = view('production/distribution-dialog', (_props, { subscribe, translate }) => {
  const draftId = subscribe('current-draft-id')
  const all = draftId === undefined ? undefined : subscribe('draft-distributions', draftId)?.distributions
  const openId = subscribe('open-distribution-id')
  const open = all?.find(({ id }) => id === openId) ?? all?.[0]
  const none = <p className="tw:text-muted-foreground">{translate('distribution.none', 'No distributions yet')}</p>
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
              loading={subscribe('request-state', 'create-distribution')?.loading}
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
          {open ? (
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
