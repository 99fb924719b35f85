import { event, view } from '#page/core'
import { shortPause, UiKitButton } from '#page/kit'
import type { SentScriptStyle } from '#protocol'
import { type ExportOptions, MarkStyle, PdfStyle } from '../../features/exchange'
import { RecipientGroups } from './groups'

/** Without any of these a script is sent as it usually looks on paper. */
const usualStyle = { titlePage: true, sceneNumbers: true, font: 'courier_prime' } as const

const ScriptStyle = view('production/sent-script-style', (_props, { subscribe, dispatch, translate }) => {
  const style = {
    ...usualStyle,
    ...subscribe('distribution-settings')?.pdfSettings,
    change: (changes: ExportOptions) =>
      dispatch(event('update-distribution-pdf-settings', { changes: changes as SentScriptStyle })),
  }
  return (
    <fieldset className="tw:grid tw:gap-3" disabled={!subscribe('can-edit-topic?')}>
      <legend className="tw:mb-3 tw:font-semibold">{translate('distribution.pdf-settings', 'PDF settings')}</legend>
      <PdfStyle {...style} pause={shortPause} />
      <p className="tw:mt-3 tw:text-muted-foreground">
        {translate(
          'distribution.changes-hint',
          'Whoever has an older version also gets the script with its changes marked:',
        )}
      </p>
      <MarkStyle {...style} colors={['by-revision', 'by-blue', 'none']} />
    </fieldset>
  )
})

/** How the open script is sent, and to whom. */
export const DistributionSettingsPage = view('production/distribution-settings', (_props, context) => {
  const { subscribe, translate } = context
  const projectId = subscribe('current-project-id')
  if (!subscribe('distribution-settings')?.enabled)
    return (
      <div className="tw:grid tw:justify-items-start tw:gap-4">
        <p className="tw:text-muted-foreground tw:text-pretty">
          {translate('distribution.about', 'Send each version to those who work with it, and see who has opened it.')}
        </p>
        <UiKitButton
          label={translate('distribution.enable', 'Enable')}
          disabled={!subscribe('can-edit-topic?')}
          event={event('enable-distribution')}
        />
      </div>
    )
  return (
    <div className="tw:grid tw:gap-8">
      <ScriptStyle />
      {projectId !== undefined && <RecipientGroups projectId={projectId} />}
    </div>
  )
})
