import { view } from '#page/core'
import { ToolSeparator } from '#page/kit'
import { Parts, partsOf } from '../parts'
import { ClipboardTools } from './clipboard-tools'
import { ColorTools } from './color-tools'
import { LinkTool } from './link-tool'
import { MarkTools } from './mark-tools'
import { ParagraphTool } from './paragraph-tool'

/** What can be done with the text at the caret: the same under the sheet, at a selection and on a phone. */
export const TextTools = view('workspace/text-tools', (_props, { subscribe, system }) => {
  const canEdit = subscribe('can-edit-topic?')
  return (
    <>
      {canEdit && (
        <>
          {subscribe('focus-state')?.place !== 'notes' && (
            <>
              <ParagraphTool />
              <ToolSeparator />
            </>
          )}
          <MarkTools />
          <ColorTools />
          <ToolSeparator />
          <LinkTool />
          <ToolSeparator />
        </>
      )}
      <ClipboardTools />
      {partsOf(system, subscribe, 'text-tools').length > 0 && <ToolSeparator />}
      <Parts place="text-tools" />
    </>
  )
})
