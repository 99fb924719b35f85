/*
 * Moves a script to another project in up to three steps. A prompt offers the open projects and
 * leaves the answer in 'project-choice'. 'save-script-project' reads it and either moves at once
 * or, when the project belongs to a team, first asks about the change of ownership. Both ways end
 * in 'move-script', which changes the record and calls the server through changeScript.
 */
import type { Id } from '#domain/ids'
import { type AppDb, defineEvents, event, uiValue } from '#page/core'
import { changeScript, scriptOf } from './change-script'

/**
 * Gives undefined for no project or one without a team. A team that isn't among the account's own
 * still comes back, as a bare { teamId }, so the ownership question is asked for it too.
 */
const teamOf = (db: AppDb, projectId: Id | undefined) => {
  const teamId = projectId === undefined ? undefined : db.projects?.[projectId]?.teamId
  return teamId === undefined
    ? undefined
    : (db.currentAccount?.teams.find((team) => team.teamId === teamId) ?? { teamId })
}

/**
 * 'move-script' sets folderId to undefined along with the new project, so the script doesn't keep
 * a folder of the old one.
 */
export const events = defineEvents({
  'move-script-to-project': ({ db, read, translate }, { scriptId }) => ({
    dispatchAfter: [
      event('open-prompt', {
        message: translate('desk.move-to-project', 'Move script to project'),
        valueKey: 'project-choice',
        select: {
          placeholder: translate('desk.no-project', 'No project'),
          options: read('open-projects').map(({ id, name }) => [name, id] as const),
          default: scriptOf(db, scriptId)?.projectId,
        },
        okLabel: translate('desk.move', 'Move script'),
        okEvent: event('save-script-project', { scriptId }),
      }),
    ],
  }),
  'save-script-project': ({ db, translate }, { scriptId }) => {
    // An empty choice becomes undefined, which is also how a script without a project looks. Only
    // so can the comparison below see that nothing changed.
    const projectId = uiValue(db, 'project-choice') || undefined
    const script = scriptOf(db, scriptId)
    if (!script || projectId === script.projectId) return undefined
    const team = teamOf(db, projectId)
    const move = event('move-script', { scriptId, projectId })
    if (!team) return { dispatchAfter: [move] }
    // A bare { teamId } has no classroom field, hence the check with 'in'. It gets the wording for
    // teams.
    const classroom = 'classroom' in team && team.classroom
    return {
      dispatch: [
        event('open-prompt', {
          severity: 'warn',
          message: classroom
            ? translate('desk.move-to-classroom', 'Move script to this classroom?')
            : translate('desk.transfer', 'Transfer script ownership?'),
          info: classroom
            ? translate(
                'desk.move-to-classroom-text',
                "Moving this script to this classroom's project transfers ownership to the classroom.",
              )
            : translate(
                'desk.transfer-text',
                "Moving this script to this team's project transfers ownership to the team.",
              ),
          okLabel: classroom
            ? translate('desk.move-to-classroom-ok', 'Move to this classroom')
            : translate('desk.move', 'Move script'),
          okEvent: move,
        }),
      ],
    }
  },
  'move-script': ({ db, translate }, { scriptId, projectId }) =>
    changeScript(
      db,
      scriptId,
      { projectId, projectName: projectId && db.projects?.[projectId]?.name, folderId: undefined },
      ['move-script', { scriptId, projectId }],
      translate('desk.move-failed', 'The script could not be moved. Please try again.'),
    ),
})
