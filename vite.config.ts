import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

export const source = fileURLToPath(new URL('./src/', import.meta.url))
export const alias = [{ find: /^#(?=(domain|protocol|print|page|worker|server|desktop)\b)/, replacement: source }]

/** The page and its worker; `vite.server.config.ts` builds what runs on Node. */
export default defineConfig({
  root: fileURLToPath(new URL('./src/page', import.meta.url)),
  resolve: { alias },
  plugins: [react(), tailwindcss()],
  worker: { format: 'es' },
  build: {
    outDir: fileURLToPath(new URL('./dist/page', import.meta.url)),
    emptyOutDir: true,
    manifest: true,
    target: 'es2022',
  },
})
