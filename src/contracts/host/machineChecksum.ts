import { createHash } from 'node:crypto';

const HASH_LENGTH = 64;

/** It ends in the id itself: a registration names no machine, so this is how the backend learns which one it is. */
export const machineChecksumOf = (machineId: string): string =>
  createHash('sha256').update(machineId).digest('hex') + machineId;

/** Null when the checksum doesn't fit its id. */
export function machineIdOfChecksum(checksum: string): string | null {
  const machineId = checksum.slice(HASH_LENGTH);
  return machineId !== '' && machineChecksumOf(machineId) === checksum ? machineId : null;
}
