import type { ReactNode } from 'react'
import type { UiKitButtonProps } from '../button/kit-button'
import { cn } from '../class-names'
import { UiCloseButton } from './close-button'
import { DialogTitle, UiDialogContent, type UiDialogContentProps } from './dialog-content'
import { modalTitleId } from './modal-registry'

interface UiWindowDialogProps extends Omit<UiDialogContentProps, 'title' | 'header' | 'description'> {
  title: ReactNode
  /** What stands between the title and the button that closes. */
  tools?: ReactNode
  headClassName?: string
  /** Where leaving it is more than closing it. */
  close?: Pick<UiKitButtonProps, 'event' | 'tooltip'>
}

/** A dialog as large as a window, with all that it takes to work in it. Its content fills what the head leaves. */
export const UiWindowDialog = (props: UiWindowDialogProps) => {
  const { title, tools, headClassName, close, className, bodyClassName, children, ...content } = props
  return (
    <UiDialogContent
      header={null}
      className={cn('tw:h-[90dvh] tw:w-[90vw] tw:max-w-none tw:phone:h-full tw:phone:w-full', className)}
      bodyClassName={cn('tw:flex tw:flex-col tw:overflow-hidden tw:p-0', bodyClassName)}
      {...content}
    >
      <header className={cn('tw:flex tw:h-14 tw:shrink-0 tw:items-center tw:gap-2 tw:pr-3 tw:pl-6', headClassName)}>
        <DialogTitle id={modalTitleId} className="tw:mr-auto tw:shrink-0">
          {title}
        </DialogTitle>
        {tools}
        <UiCloseButton {...close} />
      </header>
      {children}
    </UiDialogContent>
  )
}
