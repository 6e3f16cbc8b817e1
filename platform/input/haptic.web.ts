/** Desktops have nothing to tap with. */
export function haptic(): void {}

export function successHaptic(): void {}
