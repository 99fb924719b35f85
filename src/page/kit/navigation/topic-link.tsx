import type { ComponentProps, MouseEvent } from 'react'
import { type Topic, useClickActions, view } from '#page/core'

interface TopicLinkProps extends ComponentProps<'a'> {
  topic: Topic
  href: string
}

/** A link to another screen of this page. With a key held, or the middle button, the browser opens it elsewhere. */
export const TopicLink = view<TopicLinkProps>('kit/topic-link', ({ topic, href, ...props }) => {
  const { navigateOnClick } = useClickActions()
  const open = (click: MouseEvent<HTMLAnchorElement>) => {
    if (click.metaKey || click.ctrlKey || click.altKey) return
    click.preventDefault()
    navigateOnClick(topic)(click)
  }
  return <a href={href} {...props} onClick={open} />
})

/** For links that stand alone as words. */
export const textLink =
  'tw:finger tw:w-fit tw:font-medium tw:text-primary-text tw:underline-offset-3 tw:hover:underline'
