import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'
import { alias, define } from './vite.config.ts'

const entry = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** What measures and torments the application from outside. */
export default defineConfig({
  define,
  resolve: { alias },
  build: {
    ssr: true,
    outDir: entry('./dist/tools'),
    emptyOutDir: true,
    target: 'node20',
    rollupOptions: { input: { bench: entry('./bench/main.ts') } },
  },
})
