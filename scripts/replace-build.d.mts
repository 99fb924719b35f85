/**
 * Gives TypeScript callers the build swap's signature, with an optional clock.
 */
export function replaceBuild(next: string, current: string, earlier: string, now?: Date): void
