/**
 * The page's Content Security Policy lets a script run only if it has this text (a nonce), also one that the
 * application adds itself. A phone has no such policy, so any text will do.
 */
export const scriptNonce: string = 'page';
