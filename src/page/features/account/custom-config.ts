import { defineEffects, defineEvents, type NoParams } from '#page/core'

declare module '#page/core' {
  interface Events {
    /** An installed program goes back to the server that it came with. */
    'use-standard-config': NoParams
  }
  interface Effects {
    removeClientConfig: true
  }
}

export const events = defineEvents({ 'use-standard-config': () => ({ removeClientConfig: true }) })

export const effects = defineEffects({
  removeClientConfig: async ({ components, dispatch }) => {
    await components.clientConfig.removeOverride()
    dispatch(['reload-app'])
  },
})
