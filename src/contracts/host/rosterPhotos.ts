import { textMatching } from '../../foundation/validate/namedValidators.ts';

/** Names a picture that the host keeps: the SHA-256 of its address on the web, hexadecimal. */
export const rosterPhotoKey = textMatching('a roster photo key', (value) => /^[\da-f]{64}$/.test(value));

/** Followed by its key, `address` is where a page finds a picture. */
export interface RosterPhotoAccess {
  address: string;
}
