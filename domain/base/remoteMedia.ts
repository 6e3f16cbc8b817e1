/** What the pair's state holds in place of an uploaded file: this mark, and the file's path on the server. */
export const remoteMark = 'brenta-file:remote/';

export function isRemoteMedia(address: unknown): address is string {
  return typeof address === 'string' && address.startsWith(remoteMark);
}

/** All references to uploaded files in a JSON text. */
export function referencesIn(json: string): string[] {
  return json.match(/brenta-file:remote\/[\w./-]+/g) ?? [];
}
