import { view } from '#page/core'

/** What the application is for, to those who don't have it yet. */
export const EditionPitch = view('account/edition-pitch', (_props, { translate, appId }) => (
  <p className="tw:text-muted-foreground">
    {appId === 'quorvel'
      ? translate(
          'signup.pitch-prose',
          'Quorvel is a writing app for documents of every kind, for writing them alone or together.',
        )
      : translate(
          'signup.pitch',
          'Velmora is made for writing screenplays. Plan your story, write it in the right format and work on it together.',
        )}
  </p>
))
