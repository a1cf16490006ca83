import { errorClassOf } from '../errors/errorText.ts';

/** Names the one policy that stopped by itself, so that a silent end can be traced to its set-up. */
export interface PolicyStopReport {
  policyName: string;
  reason: string;
  errorClass: string;
}

export const policyStopReport = (stop: {
  policyName: string;
  reason: string;
  cause: unknown;
}): PolicyStopReport => ({
  policyName: stop.policyName,
  reason: stop.reason,
  errorClass: errorClassOf(stop.cause),
});
