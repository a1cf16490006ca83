import type { ReadGateOutcome } from '../../files/readGate.ts';

/** As the results of reads and listings both have it. */
export const refusalOf = (gate: Exclude<ReadGateOutcome, { kind: 'proceed' }>) =>
  gate.kind === 'rejected'
    ? { case: 'rejected' as const, value: { reason: gate.reason } }
    : { case: 'permissionDenied' as const, value: { reason: gate.message } };
