import { oneOf, payloadRead } from '../../foundation/validate/payload.ts';
import {
  type Checked,
  rpcArray,
  rpcBoolean,
  rpcNullable,
  rpcNumber,
  rpcObject,
  rpcOptional,
  rpcRecord,
  rpcString,
  rpcUnknown,
} from '../../foundation/validate/rpcValidator.ts';
import type { LocalExecDaemonCredentialHandoff } from '../daemon/credentialRecord.ts';
import { parseLocalExecDaemonDiscovery } from '../daemon/discoveryRecord.ts';
import type { BoxGatewayDescriptor } from '../host/gatewayDescriptor.ts';
import { agentId, positiveInteger, wholeNumber } from '../../foundation/validate/namedValidators.ts';
import { TRANSCRIPT_READ_REASONS } from '../host/reportValues.ts';
import { agentStatusFrame, listedAgent } from './agentStatus.ts';
import { networkDiagnosis } from './networkDiagnosis.ts';
import type { ServerReadReply } from './serverReadReply.ts';
import { TRANSPORT_KINDS } from './sourceFailure.ts';
import type { SealedFile } from '../daemon/sealedFiles.ts';

const count = wholeNumber('count', 0);

const crashReport = rpcObject({
  kind: oneOf('crash kind', ['uncaughtException', 'unhandledRejection']),
  errorName: rpcString(),
  errorMessage: rpcString(),
  errorStack: rpcNullable(rpcString()),
});
export type CrashReport = Checked<typeof crashReport>;

const daemonLaunchRequest = rpcObject({
  env: rpcRecord(rpcString()),
  logPath: rpcString(),
  /** Record that a dead daemon has left behind. */
  deadDaemonRecord: rpcOptional(
    payloadRead('local-exec daemon discovery record', parseLocalExecDaemonDiscovery),
  ),
});
export type DaemonLaunchRequest = Checked<typeof daemonLaunchRequest>;

const daemonCredentialRequest = rpcObject({
  /** Accounts whose credentials the daemon has found refused. */
  rejectedAccountScopes: rpcArray(rpcString()),
  skipUserComputerMint: rpcOptional(rpcBoolean()),
  tenantBearerOnly: rpcOptional(rpcBoolean()),
});
export type DaemonCredentialRequest = Checked<typeof daemonCredentialRequest>;

/** What the coordinator asks of the host, by method. The host checks the arguments with these. */
export const controlRequestSchemas = {
  /**
   * `path` says what the connection is for; see `GATEWAY_PATH_DEMAND`. With `isStoredRefused`, the gateway has refused
   * the stored connection, and only a fresh one will do.
   */
  resolveGatewayConnection: rpcObject({ path: rpcString(), isStoredRefused: rpcOptional(rpcBoolean()) }),
  /** Tells the host that a person waits for the box. */
  requestBoxIntent: rpcUnknown(),
  /** Null while there is nothing that the daemon could use. */
  mintLocalExecDaemonCredential: daemonCredentialRequest,
  /** The files key stays with the host. */
  sealLocalExecFile: rpcObject({ text: rpcString() }),
  spawnLocalExecDaemon: daemonLaunchRequest,
  /** Ends a local execution daemon, and no other process. */
  terminateProcess: rpcObject({ pid: rpcNumber() }),
  performServerAgentAction: rpcObject({ method: rpcString(), args: rpcUnknown() }),
  serverRead: rpcObject({ method: rpcString(), args: rpcUnknown() }),
  resolveServerTranscriptTail: rpcUnknown(),
  /** The trace that the gateway's calls belong to. */
  resolveTraceRoot: rpcUnknown(),
  reportProcessCrash: crashReport,
  /** The security-key window. It stays open after an approval, until its prompt is ended. */
  requestWebAuthnConsent: rpcObject({ origin: rpcString(), rpId: rpcString() }),
  requestWebAuthnPin: rpcObject({
    promptId: rpcString(),
    invalid: rpcBoolean(),
    retries: rpcOptional(rpcNumber()),
  }),
  showWebAuthnNotice: rpcObject({ promptId: rpcString(), kind: rpcString() }),
  endWebAuthnPrompt: rpcObject({ promptId: rpcString() }),
};
export type ControlMethod = keyof typeof controlRequestSchemas;
export type ControlArgs<Method extends ControlMethod> = Checked<(typeof controlRequestSchemas)[Method]>;

/** How to read transcripts from the backend. With `legacyEnabled`, those of Bots in the box too. */
export type ServerTranscriptAccess =
  | { enabled: false }
  | { enabled: true; legacyEnabled: boolean; baseUrl: string; headers: Record<string, string> };

/** `traceparent` is null while calls aren't traced. Either answer holds for `lifetimeMs`. */
export interface TraceRoot {
  traceparent: string | null;
  lifetimeMs: number;
}

export interface ControlAnswers extends Record<ControlMethod, unknown> {
  resolveGatewayConnection: BoxGatewayDescriptor;
  requestBoxIntent: { isLive: boolean };
  mintLocalExecDaemonCredential: LocalExecDaemonCredentialHandoff | null;
  sealLocalExecFile: SealedFile;
  spawnLocalExecDaemon: void;
  terminateProcess: void;
  performServerAgentAction: ServerReadReply;
  serverRead: ServerReadReply;
  resolveServerTranscriptTail: ServerTranscriptAccess;
  resolveTraceRoot: TraceRoot;
  reportProcessCrash: void;
  requestWebAuthnConsent:
    | { approved: true; promptId: string; windowHandle: number | null }
    | { approved: false; promptId: null };
  requestWebAuthnPin: { pin: string | null };
  showWebAuthnNotice: void;
  endWebAuthnPrompt: void;
}

/** The host's side of all these requests. */
export type ControlExecutors = {
  [Method in ControlMethod]: (
    args: ControlArgs<Method>,
    signal: AbortSignal,
  ) => Promise<ControlAnswers[Method]> | ControlAnswers[Method];
};

/** What the coordinator reports to the host, by kind. Each travels as an event whose family is the kind. */
export const CoordinatorControlSchemas = {
  /** A step of one prompt's way to the box. */
  'send-stage': rpcObject({
    accountSlot: rpcString(),
    clientNonce: rpcString(),
    stage: rpcString(),
    attempt: rpcNumber(),
    traceparent: rpcNullable(rpcString()),
    startEpochMs: rpcNumber(),
    durationMs: rpcNumber(),
    isError: rpcBoolean(),
  }),
  'gateway-post': rpcObject({
    method: rpcString(),
    rootTraceparent: rpcString(),
    spanId: rpcString(),
    startEpochMs: rpcNumber(),
    durationMs: rpcNumber(),
    isError: rpcBoolean(),
  }),
  'gateway-call': rpcObject({
    outcome: oneOf('gateway call outcome', ['ok', ...TRANSPORT_KINDS]),
    method: rpcString(),
    latencyMs: rpcNumber(),
    baseUrlKind: oneOf('base URL kind', ['loopback', 'remote']),
    /** Absent for a gateway without a cluster's name. */
    cluster: rpcOptional(rpcString()),
    httpStatus: rpcOptional(rpcNumber()),
    causeSummary: rpcOptional(rpcString()),
  }),
  'stream-connected': rpcObject({ generation: rpcNumber() }),
  'stream-down': rpcObject({
    reason: rpcString(),
    cause: rpcNullable(rpcString()),
    generation: rpcNumber(),
  }),
  'dns-diagnosis': networkDiagnosis,
  /** The side that answers the transcript reads of Bots in the box. */
  'transcript-source': rpcObject({ source: oneOf('transcript source', ['gateway', 'server']) }),
  'backend-observation': rpcObject({ observation: oneOf('backend observation', ['down', 'back']) }),
  'transcript-store-parity': rpcObject({
    agentId,
    gatewayEntries: count,
    storeEntries: count,
    matched: count,
    mismatched: count,
    missing: count,
    extra: count,
    staleTail: count,
    readReason: oneOf('read reason', TRANSCRIPT_READ_REASONS),
    painted: rpcBoolean(),
  }),
  /** The transcript has an entry whose text can't be had from wherever the backend keeps it. */
  'tail-row-lost': rpcObject({
    agentId,
    generation: count,
    seq: count,
    bodySource: oneOf('body source', ['blob', 'listing']),
    attempts: positiveInteger,
  }),
  /** The coordinator has given up keeping the local execution daemon running. */
  'daemon-give-up': rpcObject({
    reason: oneOf('local-exec supervisor give-up reason', ['respawn_limit', 'files_key_replace_limit']),
  }),
  /** Whether the backend tells of its Bots. */
  'server-feed': rpcObject({ isLive: rpcBoolean() }),
  'server-roster-changed': rpcObject({}),
  'agent-status': rpcObject({ frame: agentStatusFrame }),
  /** `isWhole`: Bots that are missing here are gone. */
  'agents-listed': rpcObject({ agents: rpcArray(listedAgent), isWhole: rpcBoolean() }),
  'roster-census': rpcObject({
    boxAgents: rpcNumber(),
    serverAgents: rpcNumber(),
    coverage: rpcOptional(rpcObject({ kind: rpcString() })),
  }),
};
type Schemas = typeof CoordinatorControlSchemas;
export type CoordinatorReport = {
  [Kind in keyof Schemas]: { kind: Kind } & Checked<Schemas[Kind]>;
}[keyof Schemas];
