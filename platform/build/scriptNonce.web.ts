/**
 * The frames of the application are under its own page's policy, which lets no other scripts run than those with
 * this text (`scripts/build.ts`). The development server has no policy.
 */
export const scriptNonce = document.querySelector('script')?.nonce || 'page';
