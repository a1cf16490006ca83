import type { SharingRefusal } from '../../../contracts/host/botAccess.ts';
import type { AccessWriteResult } from './accessWrites.ts';
import { AccessRefusedError, SharingDisabledError } from './shareErrors.ts';
import type { ShareRunOutcome } from './vocabulary.ts';

export const UNAVAILABLE: ShareRunOutcome = { kind: 'failed', reason: 'unavailable' };

export const errorOfRefusal = ({ reason, message }: SharingRefusal): Error =>
  reason === 'sharing-disabled' ? new SharingDisabledError(message) : new AccessRefusedError(message);

/** `isStrict`: the caller can resend an unsettled write, and wants the backend's words for a refusal. */
export function outcomeOfAccessWrite(
  result: AccessWriteResult,
  { isStrict, skipReason = 'unchanged' }: { isStrict: boolean; skipReason?: 'needs-confirm' | 'unchanged' },
): ShareRunOutcome {
  switch (result.kind) {
    case 'updated':
      return { kind: 'updated' };
    case 'skipped':
      return { kind: 'skipped', reason: skipReason };
    case 'changed':
    case 'unavailable':
      return { kind: 'failed', reason: result.kind };
    case 'unsettled':
      return isStrict ? { kind: 'failed', reason: 'unsettled' } : UNAVAILABLE;
    case 'refused':
      if (isStrict || result.reason === 'sharing-disabled') throw errorOfRefusal(result);
      return UNAVAILABLE;
  }
}
