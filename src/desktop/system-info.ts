import type { OperatingSystem } from '#protocol'
import type { ShellHost } from './host/types'

const partsOf = (version: string | undefined): number[] => (version?.match(/\d+/g) ?? []).map(Number)

/** Apple counts kernels by themselves; systems had the number "10" in front until the twentieth. */
function macVersion(kernelRelease: string): string {
  const [kernel = 0] = partsOf(kernelRelease)
  if (kernel >= 25) return `${kernel + 1}`
  if (kernel >= 20) return `${kernel - 9}`
  return kernel >= 5 ? `10.${kernel - 4}` : ''
}

/** A version without a number says nothing about its age. */
const isBefore = (parts: readonly number[], oldest: number) => parts[0] !== undefined && parts[0] < oldest

/** On which system the program runs; nothing where versions say little. */
export function operatingSystem(
  host: Pick<ShellHost, 'platform' | 'systemVersion' | 'kernelRelease'>,
): OperatingSystem | undefined {
  if (host.platform === 'darwin') {
    const version = host.systemVersion() ?? macVersion(host.kernelRelease())
    const parts = partsOf(version)
    return { type: 'macos', version, parts, old: isBefore(parts, 12) }
  }
  if (host.platform !== 'win32') return undefined
  const version = host.systemVersion() ?? host.kernelRelease()
  const parts = partsOf(version)
  // Windows 11 still calls itself 10 and differs by its build.
  return { type: 'windows', version, parts, old: isBefore(parts, 10) || (parts[0] === 10 && (parts[2] ?? 0) < 22000) }
}
