import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'
import { alias } from './vite.config.ts'

const entry = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** The desktop program, as it runs in an installed Chromium. */
export default defineConfig({
  resolve: { alias },
  build: {
    ssr: true,
    outDir: entry('./dist/desktop'),
    emptyOutDir: true,
    target: 'node20',
    rollupOptions: { input: { chromium: entry('./src/desktop/run-in-chromium.ts') } },
  },
})
