/*
 * Draws the help dialog: a searchable list of guides, a form for messages to the support, and a
 * page of debugging tools. `info.view` decides which of them is seen, and the parts change it
 * through `show`, which opens the same modal again with another view. The guides come from the
 * `help-articles` subscription and are searched on the page itself. The form keeps its text in the
 * shared `support` form and follows the sending through `support-message-state`, while search
 * text, category and consent are local to their components.
 */
import { useEffect, useState } from 'react'
import { type AppEvent, event, view } from '#page/core'
import {
  FieldError,
  type IconId,
  isIconId,
  LoadingDots,
  UiCheckbox,
  UiClosableTitle,
  UiDialogContent,
  UiIcon,
  UiKitButton,
  UiRetry,
  UiSelect,
  UiTextarea,
  UiTextField,
} from '#page/kit'
import { type HelpArticle, remoteQuery } from '#protocol'
import { findArticles } from './find-articles'
import type { HelpInfo, HelpView } from './types'

/**
 * The order here is the order of the choices in the form. `Problem` is derived from it, so a new
 * entry doesn't compile until `labels` and `subjects` have a text for it.
 */
const problems = ['account', 'script', 'billing', 'feature', 'other'] as const
type Problem = (typeof problems)[number]

interface ViewProps {
  show: (view: HelpView) => void
}

/** Leads back to the guides; with Alt, to what the support may ask for. */
const HelpTitle = view<ViewProps>('help/title', ({ show }, { translate, env }) => (
  <UiClosableTitle
    title={
      <button type="button" onClick={({ altKey }) => show(altKey || env.iosApp ? 'debug' : 'search')}>
        {translate('help.title', 'We are here to help')}
      </button>
    }
  />
))

/** The letters that were found stand out. */
const Marked = ({ text, letters }: { text: string; letters: readonly number[] }) =>
  [...text].map((letter, place) => (letters.includes(place) ? <b key={place}>{letter}</b> : letter))

/** Paragraphs, with **what stands on the screen** and *what one types*. */
const Article = ({ title, text }: HelpArticle) => (
  <article className="tw:flex tw:max-w-100 tw:flex-col tw:gap-3 tw:px-6 tw:py-2">
    <h3 className="tw:font-semibold">{title}</h3>
    {text.split('\n\n').map((paragraph) => (
      <p key={paragraph}>
        {paragraph.split(/(\*\*.+?\*\*|\*.+?\*)/).map((part, place) => {
          // The group in the split pattern keeps the marked pieces: 'Press **Save** now' comes as
          // 'Press ', '**Save**' and ' now'. Without its asterisks the middle one is 'Save'.
          const words = part.replace(/\*/g, '')
          // Nothing was taken away, so the part has no marks and stays plain text.
          if (words === part) return part
          // Double asterisks have to be tested here, as a single one begins both kinds: '**Save**'
          // becomes bold, '*Save*' italic.
          return part.startsWith('**') ? <b key={place}>{words}</b> : <i key={place}>{words}</i>
        })}
      </p>
    ))}
  </article>
)

interface GuidesProps {
  query: string
  /**
   * Called with a guide that is to be shown inside the dialog instead of in a new window.
   */
  read: (article: HelpArticle) => void
}

const Guides = view<GuidesProps>('help/guides', ({ query, read }, { subscribe, dispatch, translate }) => {
  const articles = subscribe('help-articles')?.articles
  // No list means that it is still on its way or that fetching it failed; only the second offers a
  // retry, which is forced. An empty list is no such case: it passes here and ends at 'No results
  // found.'
  if (!articles)
    return subscribe('fetch-state', 'help-articles')?.failed ? (
      <UiRetry
        text={translate('help.no-guides', 'The guides could not be loaded.')}
        onRetry={() => dispatch(event('remote-query-fetch', { ...remoteQuery('help-articles'), force: true }))}
      />
    ) : (
      <LoadingDots />
    )
  // Without a query every guide is listed, in the order in which it came and with no letter
  // marked. With one, `findArticles` ranks them and gives ten at most. The caller trims the query,
  // so typing only spaces still shows the whole list.
  const hits = query ? findArticles(query, articles) : articles.map((item) => ({ item, indexes: [] }))
  const isOnline = subscribe('env').connected
  if (hits.length === 0)
    return <p className="tw:px-6 tw:text-muted-foreground">{translate('help.nothing', 'No results found.')}</p>
  return (
    <ul className="tw:px-4 tw:pb-4">
      {hits.map(({ item, indexes }) => {
        // The icon's name comes with the guide's data, so it is checked by `isIconId` before it is
        // drawn. For an unknown name the fixed-width span stays empty, and the titles remain
        // aligned.
        const icon = `phosphor/${item.icon}`
        return (
          <li key={item.url}>
            <a
              href={item.url}
              target="_blank"
              rel="noreferrer"
              onClick={(press) => {
                // Another window couldn't get it.
                if (isOnline) return
                // Keeps the browser from following the link, which would open a new window with
                // nothing to load.
                press.preventDefault()
                // The text came along with the list, so the guide can be read without a
                // connection.
                read(item)
              }}
              className="tw:group tw:flex tw:h-9 tw:items-center tw:gap-3 tw:rounded-md tw:px-2 tw:text-foreground tw:hover:tint"
            >
              <span className="tw:w-5 tw:text-icon">{isIconId(icon) && <UiIcon icon={icon} />}</span>
              <span className="tw:flex-1 tw:truncate">
                <Marked text={item.title} letters={indexes} />
              </span>
              <UiIcon
                icon="phosphor/arrow-square-out"
                className="tw:text-icon tw:opacity-0 tw:group-hover:opacity-100"
              />
            </a>
          </li>
        )
      })}
    </ul>
  )
})

interface CardProps {
  icon: IconId
  title: string
  text: string
  onClick: () => void
}

const Card = ({ icon, title, text, onClick }: CardProps) => (
  <button type="button" className="tw:flex tw:gap-3 tw:px-6 tw:py-4 tw:text-left tw:hover:tint" onClick={onClick}>
    <UiIcon icon={icon} className="tw:mt-0.5 tw:shrink-0 tw:text-icon" />
    <span>
      <span className="tw:block tw:font-medium">{title}</span>
      <span className="tw:block tw:text-xs tw:text-muted-foreground">{text}</span>
    </span>
  </button>
)

/**
 * The form for both 'support-form' and 'feature-request'; the view only decides which category is
 * chosen at first. Sending goes through an event, and the answer comes back as
 * `support-message-state`: 'sending' turns the button to loading, 'failed' shows the error by the
 * text field, and 'sent' ends the dialog.
 */
const ProblemReport = view<HelpInfo & ViewProps>('help/problem-report', (props, context) => {
  const { subscribe, dispatch, translate, env } = context
  const [problem, setProblem] = useState<Problem | undefined>(props.view === 'feature-request' ? 'feature' : undefined)
  // What was typed wins over the text that the dialog was opened with. Because of `??`, a field
  // that was emptied counts as typed: '' stays '' and doesn't bring `props.details` back.
  const details = (subscribe('form-field', 'support', 'details') as string | undefined) ?? props.details ?? ''
  // Each change goes to the shared form and not to local state, so the text isn't lost when this
  // component goes away, for example on the way back to the search.
  const setDetails = (value: string) => dispatch(event('set-form-field', { form: 'support', field: 'details', value }))
  // Consent starts unticked whenever the form is mounted anew; unlike the text, it isn't kept.
  const [grants, setGrants] = useState(false)
  const state = subscribe('support-message-state')
  const isSent = state === 'sent'
  // Runs when `isSent` changes, not on each render, so the message is thanked for once. The text
  // is cleared only here, after it has arrived: a failed attempt leaves it in the form to be sent
  // again.
  useEffect(() => {
    if (!isSent) return
    dispatch(event('clear-form', { form: 'support' }))
    dispatch(event('close-modal'))
    dispatch(
      event('add-toast', { kind: 'success', text: translate('help.sent', 'Your message has arrived. Thank you.') }),
    )
  }, [isSent])
  const labels: Record<Problem, string> = {
    account: translate('help.account', 'account'),
    script: translate('help.script', 'script'),
    billing: translate('help.billing', 'Billing'),
    feature: translate('help.feature', 'Feature request'),
    other: translate('help.other', 'Other'),
  }
  // These go into the message and, unlike `labels`, not through `translate`: the subject is
  // English whatever language the page has.
  const subjects: Record<Problem, string> = {
    account: 'Problem with my account',
    script: 'Problem with my script',
    billing: 'Billing Issue',
    feature: 'Feature request',
    other: 'Other problem',
  }
  // One text for two uses: the label of the checkbox and a paragraph of the message. What is sent
  // is therefore word for word what was agreed to, in the language in which it was read.
  const grant = translate(
    'help.grant',
    'I hereby grant the %1 development team access to my script for debugging purposes. Access is granted temporarily (for the duration necessary to resolve my issue) and confidentially (all developers who are granted access must be under an NDA).',
    [env.appName],
  )
  // The second part of the topic is a draft's id only where the first is 'drafts', which is tested
  // before it is used.
  const [kind, draftId] = subscribe('topic')
  // `grants` stays true when somebody ticks the box and then picks another category, which hides
  // it. Testing the category as well keeps a consent that is no longer seen out of the message.
  const mayLook = grants && problem === 'script'
  // Empty parts drop out before joining. Category 'billing' with the subject 'Invoice' gives
  // 'Billing Issue: Invoice'; without a category it is just 'Invoice'. With consent, on the draft
  // d1, the text has three paragraphs: the details, the consent and 'Branch ID: d1'.
  const send = () =>
    dispatch(
      event('send-support-message', {
        subject: [problem && subjects[problem], props.subject].filter(Boolean).join(': '),
        text: [details.trim(), mayLook && grant, mayLook && kind === 'drafts' && `Branch ID: ${draftId}`]
          .filter(Boolean)
          .join('\n\n'),
      }),
    )
  // Only the details are required, and blanks alone don't count. A category may be left out.
  return (
    <UiDialogContent
      header={<HelpTitle show={props.show} />}
      width="wide"
      className="tw:max-w-150"
      buttons={[
        { label: translate('help.back', 'Go back to search'), variant: 'outline', onClick: () => props.show('search') },
        {
          label: translate('help.send', 'Send'),
          loading: state === 'sending',
          disabled: !details.trim(),
          onClick: send,
        },
      ]}
    >
      <div className="tw:flex tw:flex-col tw:gap-4">
        <label className="tw:flex tw:flex-col tw:gap-2 tw:font-medium" htmlFor="support-category">
          {translate('help.trouble', 'What are you having trouble with?')}
          <UiSelect
            id="support-category"
            className="tw:w-full"
            placeholder={translate('help.choose', 'Choose...')}
            value={problem}
            options={problems.map((value) => ({ value, label: labels[value] }))}
            onChange={(value) => setProblem(value as Problem)}
          />
        </label>
        {problem === 'script' && (
          <div className="tw:rounded-md tw:bg-light-ui-off tw:p-3">
            <UiCheckbox className="tw:items-start" label={grant} checked={grants} onChange={setGrants} />
          </div>
        )}
        {state === 'failed' && (
          <FieldError id="support-error">{translate('help.failed', 'Error sending request')}</FieldError>
        )}
        <UiTextarea
          rows={4}
          autoFocus
          label={translate('help.details', 'More details')}
          placeholder={`${translate('help.details', 'More details')}...`}
          value={details}
          aria-invalid={state === 'failed' || undefined}
          aria-describedby={state === 'failed' ? 'support-error' : undefined}
          onChange={setDetails}
        />
      </div>
    </UiDialogContent>
  )
})

/**
 * Shows either the list of guides or, once `read` was given one, that guide in its place. The
 * footer leads to the form.
 */
const Search = view<ViewProps & { subject: string }>('help/search', (props, { dispatch, translate, subscribe }) => {
  // The subject is only the first value; from then on the field has its own. It is kept untrimmed,
  // so that a space can be typed between two words.
  const [query, setQuery] = useState(props.subject)
  const [article, read] = useState<HelpArticle>()
  // Typing or clearing also leaves the open guide, as otherwise the new results would stay hidden
  // behind it.
  const search = (text: string) => {
    setQuery(text)
    read(undefined)
  }
  // Without a `clientConfig` this is false, too, and both ways to the form are left out of the
  // footer.
  const takesReports = subscribe('env').clientConfig?.crashReport.enabled === true
  const open = (url: string) => dispatch(event('open-url', { url }))
  return (
    <UiDialogContent
      header={<HelpTitle show={props.show} />}
      width="wide"
      className="tw:h-[80vh] tw:max-w-150"
      bodyClassName="tw:px-0"
      footer={
        <div className="tw:-mx-6 tw:-my-4 tw:grid tw:w-[calc(100%+48px)] tw:shrink-0 tw:auto-cols-fr tw:grid-flow-col tw:divide-x tw:divide-border">
          {takesReports && (
            <Card
              icon="phosphor/warning-circle"
              title={translate('help.report', 'Report a problem')}
              text={translate('help.report-hint', 'Contact support to resolve an issue')}
              onClick={() => props.show('support-form')}
            />
          )}
          {takesReports && (
            <Card
              icon="phosphor/lightbulb"
              title={translate('help.feature', 'Feature request')}
              text={translate('help.feature-hint', 'Have an idea how we might make your work easier? Tell us!')}
              onClick={() => props.show('feature-request')}
            />
          )}
        </div>
      }
    >
      <div className="tw:px-6 tw:pb-2">
        <UiTextField
          id="support-search"
          autoFocus
          icon="phosphor/magnifying-glass"
          aria-label={translate('help.search', 'Search our help center...')}
          placeholder={translate('help.search', 'Search our help center...')}
          value={query}
          onChange={(text) => search(String(text ?? ''))}
        />
        <div className="tw:flex tw:justify-between tw:pt-3">
          {article ? (
            <UiKitButton
              variant="link"
              keepFocus
              label={translate('help.back', 'Go back to search')}
              onClick={() => read(undefined)}
            />
          ) : (
            <UiKitButton
              variant="link"
              label={translate('help.browse', 'Browse all guides')}
              onClick={() => open('/help')}
            />
          )}
          {query && (
            <UiKitButton
              variant="link"
              keepFocus
              label={translate('help.clear', 'Clear search')}
              onClick={() => search('')}
            />
          )}
        </div>
      </div>
      {article ? <Article {...article} /> : <Guides query={query.trim()} read={read} />}
    </UiDialogContent>
  )
})

/**
 * Tools for finding out what went wrong, each a label with the event that it sends.
 */
const DebugSupport = view<ViewProps>('help/debug', ({ show }, { subscribe, dispatch, translate, env }) => {
  const scriptId = subscribe('current-script-id')
  // An entry whose condition fails is false or undefined and is skipped when the buttons are
  // drawn. The cache can be reset only in a native app with a script open, since the event needs
  // its id; the last three are offered everywhere.
  const tools: readonly (readonly [label: string, tool: AppEvent] | undefined | false)[] = [
    env.desktop && [translate('help.console', 'Open Console'), event('inspect-state', { log: true })],
    env.desktop && [translate('help.reload', 'Reload App'), event('reload-app')],
    env.native &&
      scriptId !== undefined && [
        translate('help.reset', 'Reset offline cache'),
        event('reset-offline-cache', { scriptId }),
      ],
    [translate('help.inspect', 'Inspect state'), event('inspect-state', {})],
    [translate('help.download', 'Download state'), event('download-state')],
    [translate('help.upload', 'Upload state'), event('upload-debug-state', { force: true, reason: 'user_debug' })],
  ]
  return (
    <UiDialogContent header={<HelpTitle show={show} />} width="form">
      <h3 className="tw:pb-3 tw:font-semibold">{translate('help.debug', 'Debug Support')}</h3>
      <div className="tw:flex tw:flex-col tw:items-start tw:gap-2">
        {tools.map(
          (tool) =>
            tool && (
              <UiKitButton
                key={tool[0]}
                variant="outline"
                label={tool[0]}
                onClick={() => {
                  // The dialog closes before the tool starts, so that this event can't close a
                  // modal that the tool opens.
                  dispatch(event('close-modal'))
                  dispatch(tool[1])
                }}
              />
            ),
        )}
      </div>
    </UiDialogContent>
  )
})

/** What others have asked already, and the way to ask oneself. */
export const HelpDialog = view<{ info?: HelpInfo }>('help/dialog', ({ info = {} }, { dispatch }) => {
  // Renamed, because `view` is already the imported function. Without any info the search is
  // shown.
  const { view: shown = 'search' } = info
  // The rest of `info` goes along and only the view is replaced: from `{ subject: 'Export' }`,
  // `show('support-form')` gives `{ subject: 'Export', view: 'support-form' }`. That's how a
  // subject gets from the search into the message.
  const show = (view: HelpView) => dispatch(event('open-modal', { modalKey: 'help', info: { ...info, view } }))
  if (shown === 'debug') return <DebugSupport show={show} />
  return shown === 'support-form' || shown === 'feature-request' ? (
    <ProblemReport {...info} view={shown} show={show} />
  ) : (
    <Search subject={info.subject ?? ''} show={show} />
  )
})
