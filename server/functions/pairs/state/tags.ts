import { createHash } from 'node:crypto';

export const LONGEST_TAG = 22;

export const hashOf = (text: string): string =>
  createHash('sha256').update(text).digest('base64url').slice(0, LONGEST_TAG);
