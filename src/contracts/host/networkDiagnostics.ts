/** The way to the user's Bots, in the order in which it is tried. */
export const NETWORK_TARGETS = ['backend', 'gateway', 'event-stream', 'remote-desktop'] as const;
export type NetworkTarget = (typeof NETWORK_TARGETS)[number];

/** Why this computer can't reach the other end, as far as it can tell. */
export type NetworkProblem =
  | 'dns'
  | 'refused'
  | 'reset'
  | 'timed_out'
  | 'no_route'
  | 'offline'
  | 'network_changed'
  | 'proxy'
  | 'certificate'
  | 'tls'
  /** The service isn't offered where the user is. */
  | 'region_refusal'
  /** Somebody in between answered in the other end's place. */
  | 'foreign_response'
  | 'server_error'
  | 'unreadable_error'
  /** The other end's address isn't known. */
  | 'no_address'
  | 'asleep'
  /** A stalled stream had begun to send; a silent one never did. */
  | 'stream_stalled'
  | 'stream_silent'
  | 'upgrade_failed';

export interface NetworkStep {
  target: NetworkTarget;
  /** `skipped`: what came before it has to work first. */
  outcome: 'reached' | 'failed' | 'skipped';
  durationMs: number;
  problem: NetworkProblem | null;
  /** Null where the connection isn't encrypted, or didn't come about. */
  certificate: PeerCertificate | null;
}

/** Who vouches for the other end, as this computer sees it: a proxy in between has an issuer of its own. */
export interface PeerCertificate {
  issuer: string;
  /** Undefined when the issuer is one that everybody trusts. */
  authorizationError: string | undefined;
}

/** Steps that are still to come are missing. */
export interface NetworkDiagnostics {
  steps: readonly NetworkStep[];
}
