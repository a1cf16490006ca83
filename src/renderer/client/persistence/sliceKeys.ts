import { invariant } from '../../../foundation/errors/invariant.ts';
import {
  accountKeyPrefixes,
  GLOBAL_KEY_PREFIX,
  PERSISTED_SLICES,
  type PersistedSliceName,
} from '../../../contracts/host/persistedSlices.ts';

export interface SliceDescriptor {
  slice: PersistedSliceName;
  /** An entry of another version is not read. */
  schemaVersion: number;
  accountSensitive: boolean;
}

export const sliceDescriptor = (slice: PersistedSliceName): SliceDescriptor => ({
  slice,
  ...PERSISTED_SLICES[slice],
});

/** Slots are encoded, so no account's name can reach into another's keys. */
export function persistenceSliceKey(
  { slice, accountSensitive }: Pick<SliceDescriptor, 'slice' | 'accountSensitive'>,
  accountSlot: string | null,
  teamId?: number,
): string {
  if (!accountSensitive) {
    const message = `persistence: slice "${slice}" is not account-sensitive, so it has no team key`;
    invariant(teamId === undefined, message);
    return `${GLOBAL_KEY_PREFIX}${slice}`;
  }
  invariant(accountSlot, `persistence: account-sensitive slice "${slice}" needs a resolved account slot`);
  const [ofAccount, ofTeams] = accountKeyPrefixes(accountSlot);
  if (teamId === undefined) return `${ofAccount}${slice}`;
  invariant(
    Number.isSafeInteger(teamId) && teamId > 0,
    `persistence: slice "${slice}" needs a positive integer team id`,
  );
  return `${ofTeams}${teamId}.${slice}`;
}

/** For slices that keep many things, each in an entry of its own. */
export const subKeyPrefix = (sliceKey: string): string => `${sliceKey}/`;
