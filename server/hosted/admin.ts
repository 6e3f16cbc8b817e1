import type { Project } from './settings';

/** Asks the project's sign-in or storage with its secret key. Throws unless it was done. */
export type Admin = (method: string, path: string, body: object, headers?: object) => Promise<unknown>;

/** Phones wait 20 seconds for most things, and should hear of a failure from us. */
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
    // Without the rest of the path: whoever knows the name of a file can see it.
    if (!response.ok) throw new Error(`The project's ${path.split('/')[1]} answered ${response.status}`);
    return JSON.parse(text);
  };
