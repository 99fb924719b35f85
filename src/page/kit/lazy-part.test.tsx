/*
 * Draws one lazy part twice on the server, first while its loader throws, then when it works.
 */
import { Suspense } from 'react'
import { renderToReadableStream } from 'react-dom/server'
import { expect, test } from 'vitest'
import { lazyPart } from './lazy-part'

test('a part that could not be loaded once is asked for again when it is drawn next', async () => {
  let online = false
  // Made once, outside `draw`, so that both drawings share what it remembers.
  const Part = lazyPart<{ name: string }>(async () => {
    if (!online) throw new Error('offline')
    return ({ name }) => <p>{name}</p>
  })
  const draw = async () => {
    const stream = await renderToReadableStream(
      <Suspense>
        <Part name="Settings" />
      </Suspense>,
      { onError: () => undefined },
    )
    // What suspends has to settle before the text is read.
    await stream.allReady
    return new Response(stream).text()
  }
  expect(await draw()).not.toContain('Settings')
  online = true
  expect(await draw()).toContain('<p>Settings</p>')
})
