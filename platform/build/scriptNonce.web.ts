/**
 * The `nonce` that an inline script needs in order to run, also in the frames that the application makes. The page's
 * Content Security Policy demands it (`allowOnlyOwnScripts` in `scripts/webBuild.ts`). The development server has no
 * such policy, so any text will do there.
 */
export const scriptNonce = document.querySelector('script')?.nonce || 'page';
