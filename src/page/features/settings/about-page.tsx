import { view } from '#page/core'
import { EditionMark } from '#page/kit'

/** Which program this is, for whoever asks for help. */
export const AboutPage = view('settings/about-page', (_props, { env, translate }) => (
  <div className="tw:flex tw:items-center tw:gap-4">
    <EditionMark size={40} />
    <div>
      <h2 className="tw:text-lg tw:font-semibold">{env.appName}</h2>
      <p className="tw:text-muted-foreground">{translate('about.version', 'Version %1', [env.version])}</p>
    </div>
  </div>
))
