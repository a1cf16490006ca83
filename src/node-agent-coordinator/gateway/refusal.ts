import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';
import { parseRetryAfterHeaderMs } from '../../foundation/validate/retryAfter.ts';
import { backendHeaders, type FailureHint, failureHints } from '../../contracts/host/backendWire.ts';
import { boxAsleepStatus } from '../../contracts/coordinator/gatewayWire.ts';
import {
  type McpConfigFailure,
  parseMcpConfigFailure,
} from '../../contracts/coordinator/mcpConfigFailure.ts';
import type { TransportKind } from '../../contracts/coordinator/sourceFailure.ts';
import { isNonEmptyText } from '../../foundation/validate/bounded.ts';
import { TambGatewayCommandError, TambGatewayUnreachableError } from './failures.ts';

export interface GatewayCommandFailure {
  error: string;
  failureCode?: string;
  skillPublishRefusalKind?: string;
  mcpConfigFailure?: McpConfigFailure;
}

/** Absent for a body that the gateway didn't write. */
function parseGatewayCommandFailure(body: string): GatewayCommandFailure | undefined {
  const value = parseJsonOrUndefined(body);
  if (!isUnknownRecord(value) || !isNonEmptyText(value.error)) return undefined;
  const { error, failureCode, skillPublishRefusalKind } = value;
  const mcpConfigFailure = parseMcpConfigFailure(value.mcpConfigFailure);
  return {
    error,
    ...(isNonEmptyText(failureCode) && { failureCode }),
    ...(isNonEmptyText(skillPublishRefusalKind) && { skillPublishRefusalKind }),
    ...(mcpConfigFailure && { mcpConfigFailure }),
  };
}

const HINTED_KINDS: Partial<Record<FailureHint, TransportKind>> = {
  CLOUD_AGENT_STORAGE_DISABLED: 'no_storage',
  TAMB_BOX_BLOCKED: 'box_blocked',
};

/** What a refusal's status and headers say by themselves. */
export function refusalKindOf({ status, headers }: Pick<Response, 'status' | 'headers'>): TransportKind {
  const hint = headers.get(backendHeaders.failureHint);
  const hinted = isOneOf(failureHints, hint) ? HINTED_KINDS[hint] : undefined;
  if (hinted) return hinted;
  if (status === boxAsleepStatus) return 'pod_hibernated';
  if (status === 401 || status === 403) return 'access_denied';
  if (status === 408 || status === 504) return 'timeout';
  return status >= 500 ? 'http_5xx' : 'network';
}

/** The failure that a refused command stands for. */
export async function refusalOf(
  method: string,
  reply: Response,
  { baseUrl, nowMs }: { baseUrl: string; nowMs: number },
): Promise<TambGatewayCommandError | TambGatewayUnreachableError> {
  const body = await reply.text().catch(() => reply.statusText);
  const parsed = parseGatewayCommandFailure(body);
  const httpStatus = reply.status;
  if (httpStatus === boxAsleepStatus)
    return new TambGatewayUnreachableError(
      'pod_hibernated',
      parsed?.error ?? `gateway ${method} refused: ${body}`,
      { httpStatus, attemptedBaseUrl: baseUrl },
    );
  const message = parsed?.error ?? `gateway ${method} failed: ${body}`;
  // What the gateway didn't write comes from a proxy before it, except that a prompt's refusal counts as its own.
  if (!parsed && method !== 'sendPrompt')
    return new TambGatewayUnreachableError(refusalKindOf(reply), message, {
      httpStatus,
      attemptedBaseUrl: baseUrl,
      isProxyGenerated: true,
    });
  const { error: _, ...details } = parsed ?? { error: '' };
  const retryAfterMs = parseRetryAfterHeaderMs(reply.headers.get(backendHeaders.retryAfter), nowMs);
  return new TambGatewayCommandError(message, { ...details, httpStatus, retryAfterMs });
}
