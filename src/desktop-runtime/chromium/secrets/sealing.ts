import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import type { Secrets } from '../../contract/secrets.ts';

export const KEY_LENGTH = 32;

const VERSION = 1;
const NONCE_LENGTH = 12;
const TAG_LENGTH = 16;
const HEAD_LENGTH = 1 + NONCE_LENGTH + TAG_LENGTH;
const CIPHER = 'aes-256-gcm';

/** A sealed text is a version, a nonce, the tag that proves it whole, and the encrypted text. */
export function createSealing(key: Uint8Array): Pick<Secrets, 'seal' | 'open'> {
  return {
    seal(text) {
      const nonce = randomBytes(NONCE_LENGTH);
      const cipher = createCipheriv(CIPHER, key, nonce, { authTagLength: TAG_LENGTH });
      const body = [cipher.update(text, 'utf8'), cipher.final()];
      return Uint8Array.from(Buffer.concat([Buffer.of(VERSION), nonce, cipher.getAuthTag(), ...body]));
    },
    open(bytes) {
      if (bytes.length < HEAD_LENGTH || bytes[0] !== VERSION) throw new Error('this is not a sealed text');
      const nonce = bytes.subarray(1, 1 + NONCE_LENGTH);
      const decipher = createDecipheriv(CIPHER, key, nonce, { authTagLength: TAG_LENGTH });
      decipher.setAuthTag(bytes.subarray(1 + NONCE_LENGTH, HEAD_LENGTH));
      const body = [decipher.update(bytes.subarray(HEAD_LENGTH)), decipher.final()];
      return Buffer.concat(body).toString('utf8');
    },
  };
}
