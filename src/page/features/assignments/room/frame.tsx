import { type ReactNode, useRef } from 'react'
import { event, type Forms, type Subscribe, view } from '#page/core'
import { DialogTitle, ModalHost, UiKitButton } from '#page/kit'

interface FrameProps {
  form: keyof Forms
  titleId: string
  /** Its request runs: it stays until that has ended. */
  busy: boolean
  children: ReactNode
}

/** A dialog that is there while its form says so. Questions that it asks lie over it. */
export const Frame = view<FrameProps>('assignments/frame', ({ form, titleId, busy, children }, { subscribe }) => (
  <ModalHost
    open={subscribe('form-field', form, 'open') === true}
    closeEvent={busy ? undefined : event('clear-form', { form })}
    aria-labelledby={titleId}
  >
    <div aria-busy={busy || undefined} className="tw:contents">
      {children}
    </div>
  </ModalHost>
))

interface HeaderProps {
  form: keyof Forms
  title: string
  /** What the dialog is about. */
  about?: ReactNode
  titleId?: string
  busy: boolean
}

export const Header = view<HeaderProps>('assignments/header', (props, { translate }) => {
  const { form, title, titleId, about, busy } = props
  return (
    <div className="tw:flex tw:items-start tw:justify-between tw:gap-4">
      <div className="tw:min-w-0">
        <DialogTitle {...(titleId && { id: titleId })}>{title}</DialogTitle>
        {about}
      </div>
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/x"
        className="tw:-mr-2"
        disabled={busy}
        tooltip={translate('dialog.close', 'Close')}
        event={event('clear-form', { form })}
      />
    </div>
  )
})

/** What was filled in; a dialog that closes shows it until it is gone. */
export function useForm<F extends keyof Forms>(subscribe: Subscribe, form: F): Forms[F] {
  const now = subscribe('form-state', form) as Forms[F] | undefined
  const kept = useRef(now)
  kept.current = now ?? kept.current
  return kept.current!
}
