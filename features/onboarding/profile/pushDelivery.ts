import type { AccountContextValue } from '@/cloud/account/useAccount';
import { cloudCall } from '@/cloud/deviceCloud';
import { enableNotifications, registerPush } from '@/cloud/notifications/deviceNotifications';
import { randomUuid } from '@/platform/running/randomUuid';

// Functions that turn notifications on after the onboarding. If the person refuses notifications, `enableFromSettings`
// and `enableWebPush` fail, and `enableFromPrompt` doesn't.

/** Gives the account as it is at the moment of the call: it may change while the system asks the person. */
export type CurrentAccount = () => AccountContextValue;

const tellPair = (owner: string) =>
  cloudCall('action', { operationId: randomUuid(), action: { type: 'NOTIFICATIONS', enabled: true } }, owner);

/** @param enabled whether notifications are already turned on in the pair's state */
export async function enableFromSettings(account: CurrentAccount, enabled: boolean): Promise<void> {
  const userId = account().session?.user.id;
  const owner = () => {
    if (!userId || account().session?.user.id !== userId) throw new Error('ACCOUNT_CHANGED');
    return userId;
  };
  owner();
  if ((await enableNotifications()) !== 'granted') throw new Error('PUSH_DENIED');
  if ((await registerPush(owner())) !== 'registered') throw new Error('PUSH_DENIED');
  if (!enabled && account().snapshot?.pair) {
    const reply = await tellPair(owner());
    owner();
    account().acceptSnapshot(reply);
  }
  owner();
  await account().finishNotifications();
  owner();
}

/** Doesn't fail if the person refuses notifications: that is an answer too, and they aren't asked again. */
export async function enableFromPrompt(account: CurrentAccount): Promise<void> {
  const { session, snapshot } = account();
  if ((await enableNotifications()) === 'granted' && session) {
    await registerPush(session.user.id);
    if (snapshot?.pair) await tellPair(session.user.id);
  }
  await account().finishNotifications();
}

export async function enableWebPush(account: CurrentAccount): Promise<void> {
  let stage = 'permission';
  try {
    const owner = account().session?.user.id;
    if (!owner) throw new Error('ACCOUNT_CHANGED');
    if ((await enableNotifications()) !== 'granted') throw new Error('WEB_PUSH_DENIED');
    stage = 'registration';
    if ((await registerPush(owner)) !== 'registered') throw new Error('WEB_PUSH_UNSUPPORTED');
    stage = 'preferences';
    if (account().snapshot?.pair) account().acceptSnapshot(await tellPair(owner));
    stage = 'completion';
    await account().finishNotifications();
  } catch (failure) {
    // A browser's error message may contain the secret address of the push subscription. So only the error's name is
    // logged, or one of our own codes.
    const { message = '', name = '' } = failure instanceof Error ? failure : {};
    const code = /^[A-Z_]+$/.test(message) ? message : name || 'BROWSER_ERROR';
    console.warn('Web Push setup failed', { stage, code });
    throw failure;
  }
}
