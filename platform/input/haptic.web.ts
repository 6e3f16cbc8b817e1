/**
 * In a browser both functions do nothing, so callers needn't check.
 */
export function haptic(): void {}

export function successHaptic(): void {}
