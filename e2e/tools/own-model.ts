import { test } from '@playwright/test'
import { modelServer } from '#server/testing/model-server'
import { OwnServer } from '../drafts/own-server'

/** A server for the journeys of one file, whose assistant asks a model that they answer for. */
export function withModel(settings: Record<string, string> = {}) {
  const own = {} as { model: Awaited<ReturnType<typeof modelServer>>; server: OwnServer }
  test.beforeAll(async () => {
    own.model = await modelServer()
    own.server = new OwnServer({ VELMORA_MODEL_URL: own.model.url, VELMORA_MODEL: 'ferry', ...settings })
    await own.server.start()
  })
  test.afterAll(async () => {
    await own.server.stop('SIGTERM')
    own.model.close()
  })
  return own
}
