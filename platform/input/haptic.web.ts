/** In a browser, nothing is felt. */
export function haptic(): void {}

export function successHaptic(): void {}
