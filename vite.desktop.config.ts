import { fileURLToPath } from 'node:url'
import { defineConfig, type UserConfig } from 'vite'
import { alias } from './vite.config.ts'

const entry = (path: string) => fileURLToPath(new URL(path, import.meta.url))

const build = (input: Record<string, string>, more: UserConfig['build'] = {}): UserConfig => ({
  resolve: { alias },
  build: {
    ssr: true,
    outDir: entry('./dist/desktop'),
    emptyOutDir: true,
    target: 'node20',
    rollupOptions: { input },
    ...more,
  },
})

/** Electron brings itself; everything else has to be in the package. */
const packed: UserConfig = { ssr: { noExternal: true, external: ['electron'] } }

const programs: Readonly<Record<string, UserConfig>> = {
  chromium: build({ chromium: entry('./src/desktop/run-in-chromium.ts') }),
  electron: {
    ...build({ electron: entry('./src/desktop/run-in-electron.ts') }, { outDir: entry('./dist/electron') }),
    ...packed,
  },
  // Pages are shut in a sandbox, and scripts that run there can't be modules.
  preload: {
    ...build(
      {},
      {
        outDir: entry('./dist/electron'),
        emptyOutDir: false,
        rollupOptions: {
          input: { preload: entry('./src/desktop/host/electron-preload.ts') },
          output: { format: 'cjs', entryFileNames: '[name].cjs' },
        },
      },
    ),
    ...packed,
  },
}

/** The desktop program: `--mode electron` and `--mode preload` make what is packed for people's computers. */
export default defineConfig(({ mode }) => programs[mode] ?? programs['chromium']!)
