/** The hosted project that holds the accounts. */
export type CloudProject = {
  address: string;
  /** Its publishable key: whoever has the application can read it. */
  key: string;
  /** Where requests to `address` really go: to the hosted project, or to our own back end in `server/local`. */
  server: string;
};

/** Whether address and key have the form of a hosted project. Otherwise the application works without a cloud. */
export function isCloudConfigured({ address, key }: CloudProject): boolean {
  return /^https:\/\/[a-z\d.-]+\.supabase\.co\/?$/i.test(address) && /^sb_publishable_[\w-]+$/.test(key);
}

/** The key under which the session is stored: the one that the auth client would choose by itself. */
export function sessionKey(project: CloudProject): string {
  if (!isCloudConfigured(project)) return '';
  return `sb-${new URL(project.address).hostname.split('.')[0]}-auth-token`;
}

/** Turns an address of the project, for requests or a web socket, into that of `server`. Leaves others as they are. */
export function serverAddress({ address, server }: CloudProject, url: string): string {
  const target = withoutSlash(server);
  const { host } = new URL(address);
  const path = url.slice(url.indexOf(host) + host.length);
  if (url === `https://${host}${path}`) return target + path;
  if (url === `wss://${host}${path}`) return target.replace(/^http/, 'ws') + path;
  return url;
}

export const withoutSlash = (address: string) => address.replace(/\/$/, '');
