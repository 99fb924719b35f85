/*
 * Draws assignments as rows sorted by title, with a line on how far each has come. The same list
 * serves teachers and students: the teacher mark on an entry decides whether its row counts the
 * class or tells the reader's own state, and whether it gets a menu.
 */
import { type Translate, view } from '#page/core'
import { stepThrough } from '#page/kit'
import type { AssignmentEntry } from '#protocol'
import { Row } from '../../teams'
import { AssignmentMenu } from './menu'

/** Students know how far they are themselves; teachers see how far the class is. */
function progress(entry: AssignmentEntry, translate: Translate): string {
  // Counts that are absent read as zero, so a teacher's line always has numbers. With 20 students,
  // 5 handed in and 3 begun it says "5 of 20 handed in · 3 begun"; with none begun the second part
  // is dropped.
  const { teacher, students = 0, handedIn = 0, begun = 0, workIds, begunIds = [] } = entry
  if (teacher) {
    const done = translate('assignments.handed-in', '%1 of %2 handed in', [handedIn, students])
    return begun > 0 ? `${done} · ${translate('assignments.so-many-begun', '%1 begun', [begun])}` : done
  }
  // This has to come before the comparison below: with no works both lengths are 0, which would
  // read as begun.
  if (workIds.length === 0) return translate('assignments.not-begun', 'Not started')
  // Only the lengths are compared. Two works of which two are begun give "Begun"; once just one is
  // still in the begun list, the line says "Handed in".
  return begunIds.length === workIds.length
    ? translate('assignments.begun', 'Begun')
    : translate('assignments.is-handed-in', 'Handed in')
}

interface ListProps {
  entries: readonly AssignmentEntry[]
  /** They belong to different classes, which are named. */
  ofAll?: true
}

const byTitle = (a: AssignmentEntry, b: AssignmentEntry) => a.title.toLowerCase().localeCompare(b.title.toLowerCase())

/**
 * The entries are readonly and belong to the caller, so toSorted makes a sorted copy. Equal titles
 * keep the order they came in.
 */
export const AssignmentList = view<ListProps>('assignments/list', ({ entries, ofAll }, { translate }) => (
  <ul className="tw:border-t tw:border-border tw:pt-1" onKeyDown={stepThrough('a', ['ArrowUp', 'ArrowDown'])}>
    {entries.toSorted(byTitle).map((entry) => (
      <Row
        key={entry.id}
        icon={entry.kind === 'project' ? 'phosphor/folder' : 'phosphor/file-text'}
        title={entry.title}
        topic={['desk', 'assignments', entry.id]}
        facts={
          <>
            {ofAll && (
              <span className="tw:written tw:w-42 tw:truncate tw:text-muted-foreground tw:max-md:w-auto">
                {entry.classroomName}
              </span>
            )}
            <span className="tw:w-48 tw:shrink-0 tw:text-muted-foreground tw:max-md:w-auto">
              {progress(entry, translate)}
            </span>
          </>
        }
        menu={entry.teacher && <AssignmentMenu assignmentId={entry.id} />}
      />
    ))}
  </ul>
))
