import { textMatching } from '../../foundation/validate/namedValidators.ts';

/** Names a picture that the host keeps: the SHA-256 of its address on the web, hexadecimal. */
export const rosterPhotoKey = textMatching('a roster photo key', (value) => /^[\da-f]{64}$/.test(value));

/** A page finds a picture at `address`, followed by the picture's key. */
export interface RosterPhotoAccess {
  address: string;
}
