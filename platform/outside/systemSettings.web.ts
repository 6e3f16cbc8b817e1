export const openSystemSettings: (() => Promise<void>) | undefined = undefined;
