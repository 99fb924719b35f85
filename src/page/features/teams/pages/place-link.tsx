import type { ComponentProps } from 'react'
import type { Topic } from '#page/core'
import { TopicLink } from '#page/kit'

/** A link to a page of the desk, or to a draft: their addresses are made of what names them. */
export const PlaceLink = ({ topic, ...props }: { topic: Topic } & Omit<ComponentProps<typeof TopicLink>, 'href'>) => (
  <TopicLink {...props} topic={topic} href={`/${topic.join('/')}`} />
)
