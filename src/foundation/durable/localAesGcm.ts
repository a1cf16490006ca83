import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';

const MARK = 'aesgcm:';
const CIPHER = 'aes-256-gcm';
const KEY_LENGTH = 32;
const VECTOR_LENGTH = 12;
const TAG_LENGTH = 16;

/** A key in the form in which processes hand it to each other. */
export const createLocalFilesKey = (): string => randomBytes(KEY_LENGTH).toString('base64');

export const isLocalFilesKey = (text: string): boolean =>
  /^[0-9A-Za-z+/]{43}=$/.test(text) && Buffer.from(text, 'base64').length === KEY_LENGTH;

export function encryptLocalAesGcm(text: string, key: string): string {
  const vector = randomBytes(VECTOR_LENGTH);
  const cipher = createCipheriv(CIPHER, Buffer.from(key, 'base64'), vector, { authTagLength: TAG_LENGTH });
  const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  return MARK + Buffer.concat([vector, cipher.getAuthTag(), body]).toString('base64');
}

/** Text that was never encrypted comes back as it is. Null for what the key doesn't open. */
export function decryptLocalAesGcm(stored: string, key: string | null): string | null {
  if (!stored.startsWith(MARK)) return stored;
  if (key === null) return null;
  try {
    const sealed = Uint8Array.fromBase64(stored.slice(MARK.length));
    const vector = sealed.subarray(0, VECTOR_LENGTH);
    const body = sealed.subarray(VECTOR_LENGTH + TAG_LENGTH);
    const decipher = createDecipheriv(CIPHER, Buffer.from(key, 'base64'), vector, {
      authTagLength: TAG_LENGTH,
    });
    decipher.setAuthTag(sealed.subarray(VECTOR_LENGTH, VECTOR_LENGTH + TAG_LENGTH));
    return Buffer.concat([decipher.update(body), decipher.final()]).toString('utf8');
  } catch {
    return null;
  }
}
