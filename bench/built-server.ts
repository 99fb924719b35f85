export const builtServer = new URL('../server/main.js', import.meta.url).href

/** The server as it is built: its workers load the same file. */
export async function startBuiltServer(dataFolder: string) {
  const { startServer } = (await import(/* @vite-ignore */ builtServer)) as typeof import('#server/main')
  return startServer({ dataFolder })
}
