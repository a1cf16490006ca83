import { type DaemonGatewayConnection, localExecPaths } from '../../contracts/daemon/gatewayConnection.ts';
import { gatewayRouteHeaders } from '../../contracts/host/gatewayDescriptor.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';

export type ExchangeOutcome =
  | { kind: 'connected'; connection: DaemonGatewayConnection }
  | { kind: 'unavailable'; reason: 'transport' | 'status' | 'body' | 'shape'; detail: string };

export interface ExchangeRequest {
  backendUrl: string;
  credential: string;
  clientHeaders: Record<string, string>;
  tenantBearer?: string | undefined;
}

const TIMEOUT_MS = 30_000;
const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** Never throws. Failures are named by their kind, since the text of one may quote a reply with its tokens. */
export async function exchangeDaemonCredential(request: ExchangeRequest): Promise<ExchangeOutcome> {
  const { backendUrl, credential, clientHeaders, tenantBearer } = request;
  let reply: Response | undefined;
  let body: unknown;
  try {
    reply = await fetch(new URL(localExecPaths.exchange, backendUrl), {
      method: 'POST',
      redirect: 'error',
      signal: AbortSignal.timeout(TIMEOUT_MS),
      headers: {
        'content-type': 'application/json',
        ...clientHeaders,
        ...(tenantBearer && { authorization: `Bearer ${tenantBearer}` }),
      },
      body: JSON.stringify({ credential }),
    });
    if (!reply.ok) return { kind: 'unavailable', reason: 'status', detail: `http_${reply.status}` };
    body = await reply.json();
  } catch (error) {
    return { kind: 'unavailable', reason: reply ? 'body' : 'transport', detail: errorLogTag(error) };
  }
  if (!isUnknownRecord(body))
    return { kind: 'unavailable', reason: 'shape', detail: 'reply is not an object' };
  const [baseUrl, token] = [textOf(body.baseUrl), textOf(body.token)];
  if (!baseUrl) return { kind: 'unavailable', reason: 'shape', detail: 'reply has no baseUrl' };
  const headers = gatewayRouteHeaders({
    network: textOf(body.networkToken),
    port: textOf(body.gatewayPortToken),
  });
  return { kind: 'connected', connection: { baseUrl, ...(token && { token }), headers } };
}
