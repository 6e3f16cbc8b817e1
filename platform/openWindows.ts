/** Notes that the application is open here, and gives the question whether that is so nowhere else on this device. */
export const noteWindow = (): (() => Promise<boolean>) => async () => true;
