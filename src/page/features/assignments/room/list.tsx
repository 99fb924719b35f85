import { type Translate, view } from '#page/core'
import { stepThrough } from '#page/kit'
import type { AssignmentEntry } from '#protocol'
import { Row } from '../../teams'
import { AssignmentMenu } from './menu'

/** Students know how far they are themselves; teachers see how far the class is. */
function progress({ teacher, students, handedIn, workIds }: AssignmentEntry, translate: Translate): string {
  if (teacher) return translate('assignments.handed-in', '%1 of %2 handed in', [handedIn ?? 0, students ?? 0])
  return workIds.length > 0 ? '' : translate('assignments.not-begun', 'Not started')
}

interface ListProps {
  entries: readonly AssignmentEntry[]
  /** They belong to different classes, which are named. */
  ofAll?: true
}

const byTitle = (a: AssignmentEntry, b: AssignmentEntry) => a.title.toLowerCase().localeCompare(b.title.toLowerCase())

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
            <span className="tw:w-36 tw:shrink-0 tw:text-muted-foreground tw:max-md:w-auto">
              {progress(entry, translate)}
            </span>
          </>
        }
        menu={entry.teacher && <AssignmentMenu assignmentId={entry.id} />}
      />
    ))}
  </ul>
))
