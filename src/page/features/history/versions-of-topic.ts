/*
 * A topic belongs to a version view when its first element is listed here.
 */
import type { Topic } from '#page/core'

export const versionTopicKinds = ['snapshots', 'revisions', 'snapshots/compare', 'snapshots/compare-current'] as const

export const isVersionTopic = ([kind]: Topic): boolean => (versionTopicKinds as readonly string[]).includes(kind)
