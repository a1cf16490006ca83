// What the coordinator and the gateway of a box agree on.

export const gatewayPaths = {
  /** POST `/v1/commands/<method>` with JSON arguments; the answer is the JSON result. */
  commands: '/v1/commands',
  /** GET, answers `{ "ok": true }`. */
  health: '/v1/health',
  /** GET, an event stream of `GatewayEvent`. */
  events: '/v1/events',
  /** POST `{ id }`, which then comes back on the event stream, on the channel `echoChannel`. */
  echo: '/v1/echo',
} as const;

export const gatewayHeaders = {
  portToken: 'x-tamb-port-token',
  networkToken: 'x-tamb-network-token',
} as const;

/** The status of every refusal that means: the box sleeps. */
export const boxAsleepStatus = 417;

/** The body of any other refusal. */
export interface GatewayRefusal {
  error: string;
  failureCode?: string;
  skillPublishRefusalKind?: string;
  mcpConfigFailure?: unknown;
}

export interface GatewayEvent {
  channel: string;
  payload: unknown;
}

export const echoChannel = 'echo';

/** The place of an event in the replica that it changes; `sequence` grows by one with each. */
export interface OrderedStamp {
  replicaKey: string;
  epoch: string;
  sequence: number;
}

export const rosterReplicaKey = 'agents';

export const transcriptReplicaKeyPrefix = 'transcript:';

/** The Bot's default session has an empty id. */
export const transcriptReplicaKeyOf = ({
  agentId,
  sessionId,
}: {
  agentId: string;
  sessionId: string;
}): string => `${transcriptReplicaKeyPrefix}${agentId}${sessionId && `/${sessionId}`}`;

/** Ports at which the box serves its remote desktops, to itself only. */
export const VNC_PORTS = { primary: 6080, fork: 6081 } as const;

/** How long a watched desktop keeps its box from sleeping: two parameters of its address, in seconds. */
export const VNC_BOUNDS = {
  lowerName: 'hibernation_lower_bound_s',
  upperName: 'hibernation_upper_bound_s',
  lowerS: '300',
  upperS: '3600',
} as const;
