export function installPhoneCrypto(): void {}
