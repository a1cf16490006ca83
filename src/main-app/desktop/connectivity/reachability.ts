import type { NetworkProblem } from '../../../contracts/host/networkDiagnostics.ts';
import { isKeyOf } from '../../../foundation/validate/records.ts';

/** What a probe of the backend or of a gateway saw. */
export type ReachabilityAnswer =
  | { kind: 'response'; status: number; body: string; headers: Readonly<Record<string, string>> }
  /** The name of a network error, as the browser or Node gives it. */
  | { kind: 'error'; error: string }
  | { kind: 'unreadable_error' | 'timeout' };

export interface ReachabilityFinding {
  reason: 'region' | 'gateway' | 'unreachable' | 'unknown';
  signal: NetworkProblem;
}

/** Every answer of a gateway carries it. Something between may answer in its place. */
const GATEWAY_MARKER_HEADER = 'x-tamb-gateway';

const REGION_REFUSAL = 'region_unsupported';

const networkErrors = {
  ERR_NAME_NOT_RESOLVED: 'dns',
  ENOTFOUND: 'dns',
  EAI_AGAIN: 'dns',
  ERR_CONNECTION_REFUSED: 'refused',
  ECONNREFUSED: 'refused',
  ERR_CONNECTION_RESET: 'reset',
  ECONNRESET: 'reset',
  ERR_CONNECTION_CLOSED: 'reset',
  ERR_EMPTY_RESPONSE: 'reset',
  ERR_CONNECTION_TIMED_OUT: 'timed_out',
  ETIMEDOUT: 'timed_out',
  ERR_ADDRESS_UNREACHABLE: 'no_route',
  EHOSTUNREACH: 'no_route',
  ENETUNREACH: 'no_route',
  ERR_INTERNET_DISCONNECTED: 'offline',
  ERR_NETWORK_CHANGED: 'network_changed',
  ERR_PROXY_CONNECTION_FAILED: 'proxy',
  ERR_TUNNEL_CONNECTION_FAILED: 'proxy',
  ERR_CERT_AUTHORITY_INVALID: 'certificate',
  ERR_CERT_COMMON_NAME_INVALID: 'certificate',
  ERR_CERT_DATE_INVALID: 'certificate',
  ERR_SSL_PROTOCOL_ERROR: 'tls',
  DEPTH_ZERO_SELF_SIGNED_CERT: 'certificate',
  SELF_SIGNED_CERT_IN_CHAIN: 'certificate',
  UNABLE_TO_GET_ISSUER_CERT_LOCALLY: 'certificate',
  UNABLE_TO_VERIFY_LEAF_SIGNATURE: 'certificate',
  CERT_HAS_EXPIRED: 'certificate',
  ERR_TLS_CERT_ALTNAME_INVALID: 'certificate',
  EPROTO: 'tls',
  UND_ERR_CONNECT_TIMEOUT: 'timed_out',
  UND_ERR_SOCKET: 'reset',
} as const satisfies Record<string, NetworkProblem>;

/** Undefined for an answer that shows no fault on the way. */
export function classifyReachability(answer: ReachabilityAnswer): ReachabilityFinding | undefined {
  switch (answer.kind) {
    case 'response':
      return findingOfResponse(answer);
    case 'error': {
      const name = answer.error.replace(/^net::/, '');
      return isKeyOf(networkErrors, name)
        ? { reason: 'unreachable', signal: networkErrors[name] }
        : undefined;
    }
    case 'unreadable_error':
      return { reason: 'unknown', signal: 'unreadable_error' };
    case 'timeout':
      return undefined;
    default:
      throw new TypeError(`unhandled reachability answer: ${JSON.stringify(answer satisfies never)}`);
  }
}

function findingOfResponse({
  status,
  body,
  headers: given,
}: Extract<ReachabilityAnswer, { kind: 'response' }>): ReachabilityFinding | undefined {
  if (status === 403 && body.toLowerCase().includes(REGION_REFUSAL))
    return { reason: 'region', signal: 'region_refusal' };
  // The proxy wants the user to sign in, which is no fault of the way behind it.
  if (status === 407) return undefined;
  const headers = new Map(Object.entries(given).map(([name, value]) => [name.toLowerCase(), value]));
  const isPage = headers.get('content-type')?.toLowerCase().includes('text/html') ?? false;
  const isForeign = ((status >= 300 && status < 400) || isPage) && !headers.has(GATEWAY_MARKER_HEADER);
  return isForeign ? { reason: 'gateway', signal: 'foreign_response' } : undefined;
}
