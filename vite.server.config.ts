import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'
import { alias } from './vite.config.ts'

export default defineConfig({
  resolve: { alias },
  build: {
    ssr: true,
    outDir: fileURLToPath(new URL('./dist/server', import.meta.url)),
    emptyOutDir: true,
    target: 'node20',
    rollupOptions: { input: { main: fileURLToPath(new URL('./src/server/main.ts', import.meta.url)) } },
  },
})
