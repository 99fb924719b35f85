import { writeFileSync } from 'node:fs'
import { build, root, run, Unprepared } from './scripts/prepare.mjs'

const isProse = process.env.VELMORA_EDITION === 'quorvel'
const name = isProse ? 'Quorvel' : 'Velmora'
const { VELMORA_SERVER, VELMORA_UPDATES } = process.env

/** The page, the program, and what it has to know of its server. */
async function prepare() {
  if (!VELMORA_SERVER) throw new Unprepared('Name the server that the program belongs to in VELMORA_SERVER.')
  build()
  for (const mode of ['electron', 'preload'])
    run('npx', ['vite', 'build', '--config', 'vite.desktop.config.ts', '--mode', mode, '--logLevel', 'warn'])
  const response = await fetch(new URL('/client-config.edn', VELMORA_SERVER))
  if (!response.ok) throw new Unprepared(`${VELMORA_SERVER} has no configuration for its programs.`)
  writeFileSync(`${root}dist/electron/client-config.edn`, await response.text())
  const packedWith = { edition: isProse ? 'quorvel' : 'velmorapro', updateFeed: VELMORA_UPDATES }
  writeFileSync(`${root}dist/electron/packed-with.json`, JSON.stringify(packedWith))
}

/** Installers for all three systems: `VELMORA_SERVER=https://… npx electron-builder --config electron-builder.config.mjs`. */
export default {
  appId: `org.velmora.${name.toLowerCase()}`,
  productName: name,
  beforePack: prepare,
  directories: { output: 'dist/installers' },
  // What runs was built into these two folders with everything that it needs.
  files: ['dist/page/**', 'dist/electron/**', '!node_modules/**'],
  // PDFs that the program prints itself are set in these.
  extraResources: [{ from: 'node_modules/@fontsource', to: 'node_modules/@fontsource' }],
  extraMetadata: { main: 'dist/electron/electron.js' },
  protocols: [{ name, schemes: ['velmorapro'] }],
  publish: VELMORA_UPDATES ? [{ provider: 'generic', url: VELMORA_UPDATES }] : null,
  mac: {
    category: 'public.app-category.productivity',
    target: [
      { target: 'dmg', arch: ['x64', 'arm64'] },
      { target: 'zip', arch: ['x64', 'arm64'] },
    ],
  },
  win: { target: [{ target: 'nsis', arch: ['x64', 'arm64'] }] },
  nsis: { oneClick: false, perMachine: false },
  // Otherwise both editions have one command, and installing one takes the other away.
  linux: { category: 'Office', executableName: name.toLowerCase(), target: ['AppImage', 'deb'] },
  deb: { packageName: name.toLowerCase() },
}
