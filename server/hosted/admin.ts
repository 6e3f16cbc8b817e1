import type { Project } from './settings';

/** Sends a request with the secret key to the sign-in or storage of the hosted project. Throws when it is refused. */
export type Admin = (method: string, path: string, body: object, headers?: object) => Promise<unknown>;

/** Milliseconds. Phones wait 20 seconds for most answers, so by then they should have been told of a failure. */
const WAIT = 15_000;

export const adminOf =
  ({ address, secretKey }: Project): Admin =>
  async (method, path, body, headers) => {
    const response = await fetch(address + path, {
      method,
      headers: {
        apikey: secretKey,
        Authorization: `Bearer ${secretKey}`,
        'Content-Type': 'application/json',
        ...headers,
      },
      body: body instanceof Uint8Array ? (body as Uint8Array<ArrayBuffer>) : JSON.stringify(body),
      signal: AbortSignal.timeout(WAIT),
    });
    const text = await response.text();
    // The message has only the beginning of the path, since whoever knows the whole path of a file can open it.
    if (!response.ok) throw new Error(`The project's ${path.split('/')[1]} answered ${response.status}`);
    return JSON.parse(text);
  };
