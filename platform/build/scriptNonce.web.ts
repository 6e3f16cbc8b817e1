/**
 * Frames that the application makes are under the policy of its page, which lets only scripts with this text run
 * (`allowOnlyOwnScripts` in `scripts/webBuild.ts`). The development server has no policy, so any text will do there.
 */
export const scriptNonce = document.querySelector('script')?.nonce || 'page';
