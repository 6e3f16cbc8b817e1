import { maybeCompleteAuthSession, openAuthSessionAsync } from 'expo-web-browser';

export const redirectAddress: string = `${location.origin}/auth/callback`;

export async function openAuthPage(address: string): Promise<string | undefined> {
  const result = await openAuthSessionAsync(address, redirectAddress);
  return result.type === 'success' ? result.url : undefined;
}

export function completeAuthPage(): void {
  maybeCompleteAuthSession();
}
