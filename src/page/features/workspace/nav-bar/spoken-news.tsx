import { useEffect, useRef, useState } from 'react'
import type { Id } from '#domain/ids'
import { type Translate, view } from '#page/core'
import { syncStatusText } from '../../drafts'

/** A class comes in within seconds: nobody wants to hear thirty names. */
const gatheringTime = 2000

type Names = readonly string[]

function comingsAndGoings(came: Names, left: Names, translate: Translate): string {
  const [first = ''] = came
  const [gone = ''] = left
  return [
    came.length === 1 && translate('news.came', '%1 is here now.', [first]),
    came.length > 1 && translate('news.many-came', '%1 others are here now.', [came.length]),
    left.length === 1 && translate('news.left', '%1 has left.', [gone]),
    left.length > 1 && translate('news.many-left', '%1 others have left.', [left.length]),
  ]
    .filter(Boolean)
    .join(' ')
}

/** What the bars show without a word when it comes by itself, for those who don't see them. */
export const SpokenNews = view('workspace/spoken-news', (_props, { subscribe, translate, system }) => {
  const here = subscribe('other-participants').map(({ accountId }) => accountId)
  const now = {
    isOnline: subscribe('online?'),
    isKept: subscribe('keeps-work?'),
    unread: subscribe('unread-comments'),
  }
  const { isOnline, isKept, unread } = now
  const last = useRef(now)
  const wasLost = useRef(false)
  const [news, setNews] = useState('')
  useEffect(() => {
    const before = last.current
    last.current = now
    if (!isOnline && (before.isOnline || before.isKept !== isKept)) {
      wasLost.current = true
      setNews(
        isKept
          ? translate('news.offline', 'No connection. What you write is kept on this device.')
          : syncStatusText('unsaved', translate),
      )
    } else if (isOnline && !before.isOnline && wasLost.current) {
      wasLost.current = false
      setNews(translate('news.online', 'Connected again.'))
    } else if (unread > before.unread) setNews(translate('news.comments', 'New comments: %1', [unread - before.unread]))
  }, [isOnline, isKept, unread])
  const known = useRef<readonly Id[]>([])
  useEffect(() => {
    // Without a line nobody knows who is there.
    if (!isOnline) return undefined
    const timer = setTimeout(() => {
      const before = known.current
      known.current = here
      const namesOf = (ids: readonly Id[]) => ids.map((id) => system.read('account-by-id', id)?.name ?? '…')
      const [came, left] = [here.filter((id) => !before.includes(id)), before.filter((id) => !here.includes(id))]
      if (came.length + left.length > 0) setNews(comingsAndGoings(namesOf(came), namesOf(left), translate))
    }, gatheringTime)
    return () => clearTimeout(timer)
  }, [here.join(), isOnline])
  return (
    <p role="status" className="tw:sr-only">
      {news}
    </p>
  )
})
