import { createHash } from 'node:crypto';
import { decryptLocalAesGcm, encryptLocalAesGcm } from '../../foundation/durable/localAesGcm.ts';
import { readStateFile } from './stateFiles.ts';

export interface SealedFile {
  contents: string;
  /** Absent where no key can be kept; the contents then lie open. */
  keyId?: string | undefined;
}

export const filesKeyIdOf = (key: string): string =>
  createHash('sha256').update(key, 'base64').digest('hex').slice(0, 16);

export const sealStateFile = (text: string, key: string | null): SealedFile =>
  key === null ? { contents: text } : { contents: encryptLocalAesGcm(text, key), keyId: filesKeyIdOf(key) };

/** With a key, nothing unsealed is accepted: anybody who can write a file could otherwise name a backend. */
export const readSealedFile = (path: string, key: string | null): unknown =>
  readStateFile(path, (stored) => {
    const opened = decryptLocalAesGcm(stored, key);
    return key !== null && opened === stored ? null : opened;
  });
