import { isNonEmptyText, isNumberIn, isWholeNumberIn } from '../../foundation/validate/bounded.ts';
import { isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';
import { type CoordinatorFailureMetadata, parseFailureMetadata } from './failureMetadata.ts';
import { type McpConfigFailure, parseMcpConfigFailure } from './mcpConfigFailure.ts';

/** How the connection to the box failed. */
export const TRANSPORT_KINDS = [
  'refused',
  'timeout',
  'http_5xx',
  'dns',
  'no_storage',
  'access_denied',
  'box_blocked',
  'network',
  'pod_hibernated',
] as const;
export type TransportKind = (typeof TRANSPORT_KINDS)[number];

/** For a refusal that tells the user its reason. */
export const TRANSPORT_KIND_OF_REFUSAL = {
  'box-blocked': 'box_blocked',
  'no-storage': 'no_storage',
  'access-denied': 'access_denied',
  'tamb-access-denied': 'access_denied',
} as const satisfies Record<CoordinatorFailureMetadata['kind'], TransportKind>;

/** What kind of failure a reply tells of. The pages read only the first two; the rest is for logs. */
export const SOURCE_FAILURE_CODES = {
  cancelled: 'cancelled',
  malformedReply: 'gateway-malformed-reply',
  missingMethod: 'missing-method',
  invalidArguments: 'invalid-arguments',
  gatewayCommand: 'gateway-command',
  gatewayUnreachable: 'gateway-unreachable',
  serverTranscript: 'server-transcript',
  internal: 'internal',
} as const;

/** Why a request to the coordinator, or one that it sent to the host, failed. */
export interface SourceFailure {
  code: string;
  message: string;
  /** Names the refusal, such as "send/message-too-long". */
  failureCode?: string;
  httpStatus?: number;
  transportKind?: TransportKind;
  failureMetadata?: CoordinatorFailureMetadata;
  skillPublishRefusalKind?: string;
  mcpConfigFailure?: McpConfigFailure;
  retryAfterMs?: number;
}

/** Refuses the whole failure when a part that decides what the user sees is wrong; other wrong parts are left out. */
export function parseSourceFailure(value: unknown): SourceFailure | undefined {
  if (!isUnknownRecord(value)) return undefined;
  const { code, message, failureCode, httpStatus, transportKind, skillPublishRefusalKind, retryAfterMs } =
    value;
  if (!isNonEmptyText(code) || typeof message !== 'string') return undefined;
  const failureMetadata = value.failureMetadata == null ? null : parseFailureMetadata(value.failureMetadata);
  const mcpConfigFailure =
    value.mcpConfigFailure == null ? null : parseMcpConfigFailure(value.mcpConfigFailure);
  if (failureMetadata === undefined || mcpConfigFailure === undefined) return undefined;
  if (transportKind != null && !isOneOf(TRANSPORT_KINDS, transportKind)) return undefined;
  return {
    code,
    message,
    ...(isNonEmptyText(failureCode) && { failureCode }),
    ...(isHttpStatus(httpStatus) && { httpStatus }),
    ...(transportKind != null && { transportKind }),
    ...(failureMetadata && { failureMetadata }),
    ...(isNonEmptyText(skillPublishRefusalKind) && { skillPublishRefusalKind }),
    ...(mcpConfigFailure && { mcpConfigFailure }),
    ...(isDuration(retryAfterMs) && { retryAfterMs }),
  };
}

const isHttpStatus = (value: unknown) => isWholeNumberIn(value, 100, 599);
const isDuration = (value: unknown) => isNumberIn(value, 0);
