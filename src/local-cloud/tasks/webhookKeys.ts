import { createHash, createHmac, randomBytes } from 'node:crypto';
import type { Routine } from '../../contracts/coordinator/routine.ts';
import { listenerSpecHasType } from '../../foundation/model/schedules/routineTimes.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';

const digestOf = (key: string) => createHash('sha256').update(key).digest('hex');

/** The keys of one routine's webhook. The cloud's saved state holds none of them. */
export function webhookKeysOf(account: CloudAccount, agentId: string, routine: Routine) {
  if (!listenerSpecHasType(routine.trigger, 'webhook'))
    throw new Refused('conflict', 'This routine has no webhook.');
  const kept = account.keep<{ digests: string[]; seed?: string }>(
    `webhook of ${agentId}/${routine.id}/${routine.createdAt}`,
    () => ({ digests: [] }),
  );
  return {
    /** The backend's way: each computer that asks gets a key of its own, and hears it once. */
    issue(): string {
      const key = randomBytes(24).toString('base64url');
      kept.digests.push(digestOf(key));
      return key;
    },
    accepts: (key: string) => kept.digests.includes(digestOf(key)),
    /** The box's way: always the same key, but none yet on the first read. */
    ofBox(): string | null {
      const { seed } = kept;
      kept.seed ??= randomBytes(16).toString('hex');
      return seed ? createHmac('sha256', seed).update(routine.id).digest('base64url') : null;
    },
  };
}
