/*
 * Shows the account's templates in the settings, where they can be renamed, shared and deleted.
 * The page subscribes to the lists of ids and hands one id to each entry, which subscribes to its
 * own record. Changes go out as events, and the refreshed data comes back through the same
 * subscriptions.
 */
import { useEffect } from 'react'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { KeptField, UiCopyButton, UiIcon, UiKitButton } from '#page/kit'

/**
 * One row. Saving the name field passes an empty string when it was cleared, which the rename
 * handler refuses with a toast. The delete button opens a prompt first, and the template is
 * archived on its confirmation.
 */
const TemplateEntry = view<{ templateId: Id }>('templates/template-entry', ({ templateId }, context) => {
  const { subscribe, dispatch, translate } = context
  const template = subscribe('template-record', templateId)
  // An id can be listed before its record is there; the row stays away until then.
  if (!template) return null
  const { source } = template.data
  // The icon marks templates with at least one variable, for which new scripts ask for words.
  const fills = (source?.variables?.size ?? 0) > 0
  return (
    <li className="tw:flex tw:items-center tw:gap-3 tw:py-1">
      <KeptField
        whenLeft
        aria-label={translate('templates.name', 'Template name')}
        className="tw:flex-1"
        value={template.name}
        onSave={(name = '') => dispatch(event('rename-template', { templateId, name: String(name) }))}
      />
      {fills && (
        <span title={translate('templates.fills', 'This template supports custom data')} className="tw:text-icon">
          <UiIcon icon="phosphor/textbox" />
        </span>
      )}
      <UiCopyButton
        variant="quiet"
        size="sm"
        icon="phosphor/link"
        tooltip={translate('templates.share', 'Share')}
        text={`${location.origin}/template/${template.shareToken}`}
        events={[
          event('add-toast', {
            bubble: true,
            icon: 'phosphor/check',
            text: translate('templates.link-copied', 'Link copied: whoever opens it can use this template.'),
            duration: 3000,
          }),
        ]}
      />
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/trash"
        tooltip={translate('templates.delete', 'Delete template')}
        loading={subscribe('request-state', `archive-template ${templateId}`)?.loading}
        event={event('open-prompt', {
          severity: 'error',
          message: translate('templates.sure', 'Sure?'),
          info: translate('templates.sure-text', 'Scripts that began with this template stay as they are.'),
          okLabel: translate('templates.delete-ok', 'Delete'),
          okEvent: event('archive-template', { templateId }),
        })}
      />
    </li>
  )
})

/** What new scripts can begin with. */
export const TemplatesPage = view('templates/templates-page', (_props, { subscribe, dispatch, translate }) => {
  // Runs when the page opens and fetches by force, so templates added elsewhere appear too.
  useEffect(() => dispatch(event('refresh-templates')), [dispatch])
  // Until the lists arrive both count as empty, and the text for no templates is shown.
  const { outline = [], format = [] } = subscribe('template-lists') ?? {}
  // A list without entries loses its heading as well. With two outline templates and no format
  // template, one section remains.
  const sections = [
    { title: translate('templates.of-scripts', 'Script templates'), ids: outline },
    { title: translate('templates.of-format', 'Format templates'), ids: format },
  ].filter(({ ids }) => ids.length > 0)
  return (
    <div className="tw:flex tw:flex-col tw:gap-6">
      <p className="tw:text-muted-foreground">
        {sections.length > 0
          ? translate('templates.text', 'New scripts can begin with one of these.')
          : translate(
              'templates.none',
              'No templates yet. Open a script and choose "Create Template…" in the menu "Export...".',
            )}
      </p>
      {sections.map(({ title, ids }) => (
        <section key={title}>
          <h3 className="tw:pb-1 tw:font-semibold">{title}</h3>
          <ul>
            {ids.map((id) => (
              <TemplateEntry key={id} templateId={id} />
            ))}
          </ul>
        </section>
      ))}
    </div>
  )
})
