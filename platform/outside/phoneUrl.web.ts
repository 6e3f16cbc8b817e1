export function installPhoneUrl(): void {}
