import { DeadlineExceededError } from '../../foundation/timing/deadline.ts';
import { findNetworkErrorCode, findSystemErrno } from '../../foundation/errors/errorCause.ts';
import type { CoordinatorFailureMetadata } from '../../contracts/coordinator/failureMetadata.ts';
import type { McpConfigFailure } from '../../contracts/coordinator/mcpConfigFailure.ts';
import {
  type SourceFailure,
  TRANSPORT_KIND_OF_REFUSAL,
  type TransportKind,
} from '../../contracts/coordinator/sourceFailure.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';

interface UnreachableDetails {
  httpStatus?: number;
  /** The kind of error behind it, in one word. */
  causeSummary?: string;
  attemptedBaseUrl?: string;
  /** The request can't have reached the gateway. */
  isPreDispatch?: boolean;
  /** Whether a proxy answered in the gateway's place. */
  isProxyGenerated?: boolean;
  failureMetadata?: CoordinatorFailureMetadata;
  failureCode?: string;
  cause?: unknown;
}

/** The gateway was out of reach, or something on the way refused. */
export class TambGatewayUnreachableError extends Error implements UnreachableDetails {
  override name = 'TambGatewayUnreachableError';
  readonly kind: TransportKind;
  declare readonly httpStatus?: number;
  declare readonly causeSummary?: string;
  declare readonly attemptedBaseUrl?: string;
  declare readonly isPreDispatch?: boolean;
  declare readonly isProxyGenerated?: boolean;
  declare readonly failureMetadata?: CoordinatorFailureMetadata;
  declare readonly failureCode?: string;

  constructor(kind: TransportKind, message: string, { cause, ...details }: UnreachableDetails = {}) {
    super(message, cause === undefined ? undefined : { cause });
    this.kind = kind;
    Object.assign(this, withoutAbsent(details));
  }
}

type CommandRefusal = Pick<
  SourceFailure,
  'failureCode' | 'skillPublishRefusalKind' | 'httpStatus' | 'retryAfterMs'
> & { mcpConfigFailure?: McpConfigFailure };

/** The gateway, or the backend on its behalf, answered and refused. */
export class TambGatewayCommandError extends Error implements CommandRefusal {
  override name = 'TambGatewayCommandError';
  declare readonly failureCode?: string;
  declare readonly skillPublishRefusalKind?: string;
  declare readonly mcpConfigFailure?: McpConfigFailure;
  declare readonly httpStatus?: number;
  declare readonly retryAfterMs?: number;

  constructor(message: string, details: CommandRefusal = {}) {
    super(message);
    Object.assign(this, withoutAbsent(details));
  }
}

/** The gateway's answer doesn't have the form that the method declares. */
export class GatewayMalformedReplyError extends Error {
  override name = 'GatewayMalformedReplyError';

  constructor(method: string, mismatch: string) {
    super(`gateway ${method} returned a malformed reply: ${mismatch}`);
  }
}

/**
 * Ends the attempts of a send when the gateway changes: the new one may not know what the old one has taken.
 */
export class SendRetryAbortedError extends Error {
  override name = 'SendRetryAbortedError';

  constructor() {
    super('send retry aborted: the gateway endpoint changed mid-send');
  }
}

export const isAsleepFailure = (error: unknown): boolean =>
  error instanceof TambGatewayUnreachableError && error.kind === 'pod_hibernated';

export interface GatewayFailureClass {
  outcome: TransportKind;
  causeSummary: string;
  failureMetadata?: CoordinatorFailureMetadata;
}

export function classifyGatewayFailure(error: unknown): GatewayFailureClass {
  const summary = causeSummaryOf(error);
  if (!(error instanceof TambGatewayUnreachableError))
    return { outcome: transportKindOf(error), causeSummary: summary };
  const { failureMetadata, causeSummary = summary } = error;
  if (!failureMetadata) return { outcome: error.kind, causeSummary };
  return { outcome: TRANSPORT_KIND_OF_REFUSAL[failureMetadata.kind], causeSummary, failureMetadata };
}

const causeSummaryOf = (error: unknown): string =>
  [error instanceof Error ? error.name : '', findSystemErrno(error)].filter(Boolean).join('/') || 'unknown';

function transportKindOf(error: unknown): TransportKind {
  const code = findNetworkErrorCode(error);
  if (code === 'ECONNREFUSED') return 'refused';
  if (code === 'ENOTFOUND' || code === 'EAI_AGAIN') return 'dns';
  const isTimeout =
    error instanceof DeadlineExceededError || (error instanceof Error && error.name === 'TimeoutError');
  return isTimeout || code === 'ETIMEDOUT' || code?.endsWith('_TIMEOUT') ? 'timeout' : 'network';
}
