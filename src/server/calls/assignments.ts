import { id, tuple } from '#protocol/shape'
import { query } from '../call'
import { notFound } from '../refusal'
import { assignmentView } from '../views'

export const assignmentQueries = [
  query('assignments', tuple(id), (context, assignmentId) => {
    const assignment = assignmentView(context.viewer, assignmentId)
    if (!assignment) throw notFound()
    return assignment
  }),
]
