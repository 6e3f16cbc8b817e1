import { createTemporaryAuthClient, getCloudClient } from '@/cloud/deviceCloud';
import { settings } from '@/platform/build/settings';
import { completeAuthPage, openAuthPage, redirectAddress } from '@/platform/outside/authBrowser';
import { pageAddress } from '@/platform/outside/pageAddress';
import { storage } from '@/platform/storage/storage';
import { plainStore, readable } from '@/platform/storage/storageTypes';
import { createLostReturn } from './lostReturn';
import { createSignIn } from './signIn';

// A browser may open Google's page in a second window, and the person then comes back to the application there. This
// passes the result on to the first window.
completeAuthPage();

export const takeLostReturnNotice = createLostReturn(pageAddress);

/** Google's sign-in page leads back to this very application: see `canAdoptOAuthDraft`. */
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
