import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

export const source = fileURLToPath(new URL('./src/', import.meta.url))
export const alias = [{ find: /^#(?=(domain|protocol|print|page|worker|server|desktop)\b)/, replacement: source }]

const { version } = JSON.parse(readFileSync(new URL('./package.json', import.meta.url), 'utf8')) as { version: string }
export const define = { __APP_VERSION__: JSON.stringify(version) }

/** The page and its worker; `vite.server.config.ts` builds what runs on Node. */
export default defineConfig({
  root: fileURLToPath(new URL('./src/page', import.meta.url)),
  define,
  resolve: { alias },
  plugins: [react(), tailwindcss()],
  worker: { format: 'es' },
  build: {
    outDir: fileURLToPath(new URL('./dist/page', import.meta.url)),
    emptyOutDir: true,
    chunkSizeWarningLimit: 2000,
    target: 'es2022',
  },
})
