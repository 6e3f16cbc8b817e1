/** Only `npm run dev` sets it. Its page may also come from Expo's own address, where no back end answers. */
const port = process.env.EXPO_PUBLIC_BACK_END_PORT;

/** `npm start` serves the web build itself, so the page's own address is the server's. */
export const localServer = port ? `${location.protocol}//${location.hostname}:${port}` : location.origin;
