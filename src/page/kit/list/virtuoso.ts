import type { ComponentType, Ref } from 'react'
import type { VirtuosoHandle, VirtuosoProps } from 'react-virtuoso'
import { lazyPart } from '../lazy-part'

/** The package behind long lists. */
export const Virtuoso = lazyPart<VirtuosoProps<unknown, unknown> & { ref?: Ref<VirtuosoHandle> }>(
  async () => (await import('react-virtuoso')).Virtuoso as ComponentType<VirtuosoProps<unknown, unknown>>,
)
