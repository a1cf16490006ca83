import type { ReadGateOutcome } from '../../files/readGate.ts';

/** A refusal in the form that the results of reads and listings share. */
export const refusalOf = (gate: Exclude<ReadGateOutcome, { kind: 'proceed' }>) =>
  gate.kind === 'rejected'
    ? { case: 'rejected' as const, value: { reason: gate.reason } }
    : { case: 'permissionDenied' as const, value: { reason: gate.message } };
