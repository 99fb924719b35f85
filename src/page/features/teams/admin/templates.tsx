import { event, view } from '#page/core'
import { UiCheckbox, UiKitButton, UiOneTimeTip } from '#page/kit'
import type { Team } from '#protocol'

/** What new members find among their templates. */
export const TemplatesTab = view<{ team: Team }>('teams/templates-tab', ({ team }, context) => {
  const { subscribe, dispatch, translate } = context
  const { id: teamId, settings, templateIds } = team
  const { outline = [], format = [], notes = [] } = subscribe('desk-data')?.templates ?? {}
  const templates = [...outline, ...format, ...notes]
  const change = (templateId: string, offered: boolean) =>
    dispatch(event(offered ? 'add-team-template' : 'confirm-remove-team-template', { teamId, templateId }))
  return (
    <div className="tw:flex tw:flex-col tw:gap-3 tw:overflow-y-auto tw:px-8 tw:py-4 tw:max-md:px-4">
      {templates.length > 0 ? (
        <>
          <p className="tw:text-muted-foreground">
            {settings.classroom
              ? translate(
                  'teams.templates-classroom',
                  'Choose which of your templates should be available to all classroom members',
                )
              : translate('teams.templates', 'Choose which of your templates should be available to all team members')}
          </p>
          {templates.map(({ id, name }) => (
            <UiCheckbox
              key={id}
              id={`team-template-${id}`}
              label={<span className="tw:written">{name}</span>}
              checked={templateIds.has(id)}
              onChange={(offered) => change(id, offered)}
            />
          ))}
        </>
      ) : (
        <UiOneTimeTip
          className="tw:max-w-120"
          title={translate('teams.no-templates', 'No templates')}
          action={
            <UiKitButton
              variant="link"
              label={translate('teams.learn-templates', 'Learn how to add one')}
              event={event('open-url', { url: '/help/own-templates' })}
            />
          }
        />
      )}
    </div>
  )
})
