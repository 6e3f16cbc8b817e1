/** Where `npm start` answers on the developer's machine, as the Android emulator sees it. */
export const localServer: string = 'http://10.0.2.2:8787';
