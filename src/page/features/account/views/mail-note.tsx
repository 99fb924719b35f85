import { view } from '#page/core'

/** Where to look for mail that was just sent. */
export const MailNote = view('account/mail-note', (_props, { subscribe, translate }) => (
  <p className="tw:text-xs tw:text-faint-foreground">
    {subscribe('sign-in-providers')?.sendsMail === false
      ? translate(
          'confirm.outbox',
          'This server sends no mail: your email lies as a file in the folder "outbox" beside its data.',
        )
      : translate('confirm.spam', "Don't forget to check your spam folder!")}
  </p>
))
