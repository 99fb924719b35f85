/*
 * Draws a panel of test buttons from the table of sections, where each tool is a label followed by
 * the events that its button sends. The section 'Crash tests' gets two more buttons, which throw
 * in the view itself and so can't be written as events. The panel is there only while its ui flag
 * is open.
 */
import { type ReactNode, useState } from 'react'
import { view } from '#page/core'
import { UiCollapsible, UiKitButton } from '#page/kit'
import { Panel } from '../state-inspector'
import { forceUpgrade, sections } from './tools'

export const toolsFlag = 'developer-tools'

function Section({ title, isFirst, children }: { title: string; isFirst: boolean; children: ReactNode }) {
  // `isFirst` matters only when the section is mounted; after that the user's clicks decide.
  const [open, setOpen] = useState(isFirst)
  return (
    <UiCollapsible header={title} open={open} onChange={setOpen}>
      <div className="tw:flex tw:flex-col tw:items-start tw:py-1 tw:pl-4">{children}</div>
    </UiCollapsible>
  )
}

/** For those who build the application: look inside, break something, and see whether it recovers. */
export const DevTools = view('developer/dev-tools', (_props, { subscribe }) => {
  const [broken, setBroken] = useState(false)
  // Has to stay below useState: React needs the same hooks on every render, whether the panel is
  // open or not.
  if (!subscribe('ui-flag-open?', toolsFlag)) return null
  if (broken) throw new Error('Dev sidebar view crash')
  return (
    <Panel name="Dev Tools" title="Dev Tools" flag={toolsFlag} className="tw:left-2 tw:w-64">
      <UiKitButton size="sm" variant="outline" label="Do something" event={forceUpgrade} />
      {Object.entries(sections).map(([title, tools], index) => (
        <Section key={title} title={title} isFirst={index === 0}>
          {tools.map(([label, ...events]) => (
            <UiKitButton key={label} size="sm" variant="quiet" label={label} event={events} />
          ))}
          {title === 'Crash tests' && (
            <>
              <UiKitButton size="sm" variant="quiet" label="Crash view" onClick={() => setBroken(true)} />
              <UiKitButton
                size="sm"
                variant="quiet"
                label="Crash event-handler"
                onClick={() => {
                  // React's error boundaries don't catch what a click handler throws, unlike the
                  // error thrown while rendering above.
                  throw new Error('eventhandlererror')
                }}
              />
            </>
          )}
        </Section>
      ))}
    </Panel>
  )
})
