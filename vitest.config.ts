import { availableParallelism, loadavg } from 'node:os'
import { defineConfig } from 'vitest/config'
import { alias } from './vite.config.ts'

const cores = availableParallelism()
/** On a machine that is busy already, more workers would only wait for each other. */
const isBusy = loadavg()[0]! > cores * 1.5

/** Servers and their clocks want a process of their own; everything else shares what it imports. */
const project = (name: string, folders: string, isolate: boolean) => ({
  extends: true as const,
  test: { name, include: [`${folders}/**/*.test.{ts,tsx}`], isolate },
})

export default defineConfig({
  resolve: { alias },
  test: {
    environment: 'node',
    // What goes wrong on purpose is logged, too; only where a test fails does it say anything.
    silent: 'passed-only',
    testTimeout: 120_000,
    hookTimeout: 120_000,
    maxWorkers: isBusy ? 2 : cores,
    projects: [
      project('server', 'src/{server,worker,desktop}', true),
      project('shared', '{src/{domain,protocol,print,page},scripts,bench}', false),
    ],
  },
})
