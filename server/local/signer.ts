import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { Problem } from './problem';

/** Signs texts (HMAC), so that this server knows them as its own when they come back. */
export type Signer = {
  sign: (text: string) => string;
  isSigned: (text: string, signature: string) => boolean;
};

/** Makes the signer for a purpose. What was signed for another purpose doesn't count with it. */
export type Signers = (purpose: string) => Signer;

const KEY_LENGTH = 32;

/** Signs with the key in this file, which is made at the first start. Whoever has it can sign in as anybody. */
export function openSigners(file: string): Signers {
  if (!existsSync(file)) {
    // Renamed once it is whole: a start that breaks off leaves no half a key behind.
    writeFileSync(`${file}.new`, randomBytes(KEY_LENGTH), { mode: 0o600 });
    renameSync(`${file}.new`, file);
  }
  const key = readFileSync(file);
  if (key.length !== KEY_LENGTH) {
    throw new Problem(
      `The key ${file} is damaged: restore it, or remove it and let everybody sign in again.`,
    );
  }
  return (purpose) => signerWith(createHmac('sha256', key).update(purpose).digest());
}

function signerWith(key: Buffer): Signer {
  const sign = (text: string) => createHmac('sha256', key).update(text).digest('base64url');
  return {
    sign,
    isSigned: (text, signature) => {
      const expected = Buffer.from(sign(text));
      const given = Buffer.from(signature);
      return given.length === expected.length && timingSafeEqual(given, expected);
    },
  };
}
