/**
 * The page's Content Security Policy also holds for the frames that the application makes: only scripts with this text
 * run (`allowOnlyOwnScripts` in `scripts/webBuild.ts`). The development server has no policy, so any text will do.
 */
export const scriptNonce = document.querySelector('script')?.nonce || 'page';
