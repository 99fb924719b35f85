import type { Call, Read } from '../call'
import type { CallSheetTemplate } from '../records'
import type { Id } from '../terms'

/** Composed pages that a schedule keeps for its call sheets: whoever reads it reads them, authors change them. */
export interface CallSheetCalls {
  /** `dayId`: made for that day alone. `main`: for all days that name none. */
  'create-call-sheet-template': Call<{
    scriptId: Id
    templateId: Id
    title: string
    layoutText: string
    dayId?: Id
    main?: boolean
  }>
  /**
   * `baseText` is what its designer began from, and `ownId` names the designer's work on this template. Where somebody
   * else has changed it meanwhile, or taken it away, that work becomes a template of its own, with this id.
   */
  'save-call-sheet-template': Call<
    { scriptId: Id; templateId: Id; ownId: Id; title: string; layoutText: string; baseText: string },
    { savedId: Id }
  >
  'rename-call-sheet-template': Call<{ scriptId: Id; templateId: Id; title: string }>
  'delete-call-sheet-template': Call<{ scriptId: Id; templateId: Id }>
}

export interface CallSheetQueries {
  /** Brings all the templates along. */
  'script-call-sheet-templates': Read<[scriptId: Id], { ids: Id[] }>
  'call-sheet-templates': Read<[id: Id], CallSheetTemplate>
}
