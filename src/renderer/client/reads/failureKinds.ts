import type { ClientFailure, TransportKind } from '../../../foundation/resources/clientFailure.ts';
import { failureCodes } from '../transport/failureCodes.ts';

const refusedCodes: readonly string[] = [
  failureCodes.boxBlocked,
  failureCodes.boxWithoutStorage,
  failureCodes.boxAccessDenied,
];
const refusedKinds: readonly (TransportKind | undefined)[] = ['access_denied', 'box_blocked', 'no_storage'];

/** The user may not reach the box at all. One cover over the whole window says why. */
export const isRefusedFailure = ({ code, transportKind }: ClientFailure): boolean =>
  refusedCodes.includes(code) || refusedKinds.includes(transportKind);

/** Nothing is broken: the box sleeps. */
export const isAsleepFailure = ({ code, transportKind }: ClientFailure, isBoxParked: boolean): boolean =>
  transportKind === 'pod_hibernated' || (isBoxParked && code === failureCodes.transport);
