/** In a browser, both functions do nothing. */
export function haptic(): void {}

export function successHaptic(): void {}
