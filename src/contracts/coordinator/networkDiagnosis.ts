import { choice, textMatching } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject } from '../../foundation/validate/rpcValidator.ts';
import { RECONNECT_CAUSES } from '../host/telemetry/closedLists.ts';

/** How a name was looked up: `resolved`, or what kept it from being found. */
export const LOOKUP_RESULTS = [
  'resolved',
  'ENOTFOUND',
  'ENODATA',
  'ESERVFAIL',
  'EREFUSED',
  'ETIMEOUT',
  'ETIMEDOUT',
  'ECANCELLED',
  'ECONNREFUSED',
  'ENETUNREACH',
  'EAI_AGAIN',
  'DeadlineExceededError',
  'other',
] as const;
const lookup = choice(...LOOKUP_RESULTS);

/**
 * Whose fault it is that a gateway's name doesn't resolve. The diagnosis leaves this computer, so nothing in it is free
 * text.
 */
export const networkDiagnosis = rpcObject({
  cluster: textMatching('cluster', (value) => /^(?=.{1,253}$)[a-z0-9-]+(?:\.[a-z0-9-]+)+$/.test(value)),
  trigger: choice(...RECONNECT_CAUSES),
  diagnosis: choice(
    'resolved_before_probe',
    'system_path_failure',
    'independent_path_failure',
    'endpoint_failure',
    'mivrenvm_failure',
    'general_dns_failure',
    'inconclusive',
  ),
  systemExact: lookup,
  independentExact: lookup,
  independentWildcard: lookup,
  independentGeneral: lookup,
});
export type NetworkDiagnosis = Checked<typeof networkDiagnosis>;
