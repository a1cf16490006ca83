import { report } from '../reportShape.ts';
import { atLeast0, member, optional, text } from '../rules.ts';

// LATER(telemetry): the host sends these for the coordinator.

const cluster = member(['us', 'eu', 'ap', 'local', 'other']);

/** The outcome of one call to the box's gateway. */
export const reachabilityReport = report({
  outcome: member([
    'ok',
    'refused',
    'dns',
    'timeout',
    'network',
    'http_5xx',
    'no_storage',
    'access_denied',
    'box_blocked',
    'pod_hibernated',
  ]),
  method: text,
  latencyMs: atLeast0,
  baseUrlKind: member(['box', 'tailnet', 'loopback', 'other']),
  httpStatus: optional(atLeast0),
  causeSummary: optional(text),
  cluster: optional(cluster),
});

const lookup = member(['resolved', 'not_found', 'try_again', 'refused', 'timeout', 'other']);

/** Tells at which step the name of the box's gateway can't be resolved. */
export const networkDiagnosisReport = report({
  cluster,
  trigger: member(['ENOTFOUND', 'EAI_AGAIN', 'other']),
  diagnosis: member([
    'resolved_before_probe',
    'system_path_failure',
    'independent_path_failure',
    'endpoint_failure',
    'mivrenvm_failure',
    'general_dns_failure',
    'inconclusive',
  ]),
  systemExact: lookup,
  independentExact: lookup,
  independentWildcard: lookup,
  independentGeneral: lookup,
});
