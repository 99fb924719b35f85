/*
 * Sets up the page for a merge topic and tidies up after it. Entering starts the loading of the
 * review with 'merge/load'; leaving stops watching the topic.
 */
import { event, set, type TopicEffects, topicPath, uiValue } from '#page/core'
import { survivingUi } from '../drafts'
import type { MergeState } from './types'

/**
 * The whole 'ui' is replaced: a value that is neither in survivingUi nor named here is lost on
 * entering.
 */
export const enterMerge: TopicEffects = ({ db }, topic) => ({
  navigate: { path: topicPath(topic), topic },
  dbUpdates: [
    set(['ui'], {
      ...survivingUi(db.ui),
      readOnly: true,
      loading: 'draft-load',
      draft: { id: topic[1]!, scriptId: db.draftInfo?.[topic[1]!]?.scriptId },
      // A window that was loaded again has them from before.
      values: {
        'merge-preview-layout': uiValue(db, 'merge-preview-layout'),
        'merge-coloring': uiValue(db, 'merge-coloring'),
      },
      merge: { status: 'awaiting-versions', decisions: [] } satisfies MergeState,
    }),
    set(['document'], undefined),
    set(['syncSession'], undefined),
  ],
  dispatch: [event('merge/load')],
})

/**
 * Nothing is sent without a connection, and a failed unwatch is ignored.
 */
export const leaveMerge: TopicEffects = ({ db: { topic, env } }) => ({
  channelMessages: env.connected ? [{ command: ['unwatch-topic', { topic }], onFailure: event('noop') }] : [],
})
