import { expect, test } from 'vitest'
import { parseClientConfig } from './client-config'

const text = `{:apiUrl "http://localhost:8585" :webUrl "http://localhost:8585" :socketUrl "ws://localhost:8585"
 :filesUrl "http://localhost:8585" :server {:id "local" :name "Velmora"}
 :crashReport {:enabled false :url "http://localhost:8585/crash-reports"} :analyticsKey "none" :captchaKey "none"}`

test('a configuration is read whole, and what is wrong is named', () => {
  expect(parseClientConfig(text).server).toEqual({ id: 'local', name: 'Velmora' })
  const cases: [string, string, string][] = [
    [':id "local"', ':id " "', '[:server :id]'],
    [':id "local"', ':id "local" :extra 1', '[:server]'],
    ['"ws://localhost:8585"', '"http://localhost:8585"', '[:socketUrl]'],
    [':analyticsKey "none"', '', '[]'],
  ]
  for (const [from, to, path] of cases)
    expect(() => parseClientConfig(text.replace(from, to)), path).toThrow(`Invalid client configuration at ${path}`)
})
