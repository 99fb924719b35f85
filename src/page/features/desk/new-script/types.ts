import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { Refused } from '#page/sync'
import type { CreateScriptAnswer } from '#protocol'

/** What a new script is made of; whatever is absent is left to the server. */
export interface NewScript {
  projectId?: Id
  file?: File
  importLink?: string
  /** Copies this script. */
  scriptId?: Id
  title?: string
  writtenBy?: string
  /** The template's variables; with none of them all stays as it is written. */
  templateData?: Readonly<Record<string, string>>
}

declare module '#page/core' {
  interface Forms {
    'new-script': {
      id: Id
      title: string
      subtitle: string
      writtenBy: string
      pageTarget: number
      projectId: Id
      /** Null is none, whatever the project begins with. */
      templateId: Id | null
      /** What the chosen template asks for, once the writer has to say. */
      variables: readonly string[]
      values: Readonly<Record<string, string>>
      importLink: string
      fileName: string
      /** What the chosen file says of itself. */
      aboutFile: { title?: string; writtenBy?: string }
      busy: boolean
      error: string
      /** What is wrong with the chosen file. */
      fileError: string
    }
  }
  interface Events {
    'open-new-script-dialog': { projectId?: Id; import?: boolean; importLink?: string; templateId?: Id }
    'close-new-script-dialog': NoParams
    'check-import-file': { fileName?: string; title?: string; writtenBy?: string }
    'create-or-import-script': NewScript
    'script-created': { response?: CreateScriptAnswer }
    'create-script-failed': Refused
    'close-template-data': NoParams
    'duplicate-script': { scriptId: Id; title: string }
  }
}
