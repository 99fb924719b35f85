import { useEffect, useRef, useState } from 'react'
import { view } from '#page/core'
import { syncStatusText } from '../../drafts'

/** What the bars show without a word when it comes by itself, for those who don't see them. */
export const SpokenNews = view('workspace/spoken-news', (_props, { subscribe, translate }) => {
  const others = subscribe('other-participants').map(({ accountId }) => subscribe('account-by-id', accountId)?.name)
  const now = {
    isOnline: subscribe('online?'),
    isKept: subscribe('keeps-work?'),
    here: others.join(', '),
    unread: subscribe('unread-comments'),
  }
  const { isOnline, isKept, here, unread } = now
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
    } else if (here !== before.here)
      setNews(
        here ? translate('news.here', 'In this draft: %1', [here]) : translate('news.alone', 'Nobody else is here.'),
      )
    else if (unread > before.unread) setNews(translate('news.comments', 'New comments: %1', [unread - before.unread]))
  }, [isOnline, isKept, here, unread])
  return (
    <p role="status" className="tw:sr-only">
      {news}
    </p>
  )
})
