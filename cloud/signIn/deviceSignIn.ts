import { createTemporaryAuthClient, getCloudClient } from '@/cloud/deviceCloud';
import { settings } from '@/platform/build/settings';
import { completeAuthPage, openAuthPage, redirectAddress } from '@/platform/outside/authBrowser';
import { pageAddress } from '@/platform/outside/pageAddress';
import { storage } from '@/platform/storage/storage';
import { plainStore, readable } from '@/platform/storage/storageTypes';
import { createLostReturn } from './lostReturn';
import { createSignIn } from './signIn';

// Google's page may have been opened in a window of its own. When the person comes back in that window, this passes the
// result on to the first one.
completeAuthPage();

export const takeLostReturnNotice = createLostReturn(pageAddress);

/**
 * People come back from a sign-in page to this very application. So it can take over the answers that they gave before
 * they signed up (`canAdoptOAuthDraft`).
 */
export const oauthCallbackEntry = true;

export const {
  passwordSignIn,
  passwordSignUp,
  confirmSignupEmail,
  resendSignupEmail,
  createPasswordRecovery,
  requestEmailCode,
  verifyEmailCode,
  socialSignIn,
  isSocialReturn,
  finishSocialSignIn,
} = createSignIn({
  getCloudClient,
  createTemporaryAuthClient,
  project: settings.cloud,
  storage: plainStore(storage, readable),
  webAddress: settings.webAddress,
  redirectAddress,
  openAuthPage,
});
