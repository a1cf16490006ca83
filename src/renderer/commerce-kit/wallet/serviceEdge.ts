import type { Interceptor } from '@connectrpc/connect';
import { createGrpcWebTransport } from '@connectrpc/connect-web';
import type { PrepaidEdge } from '../../client/payments/prepaid.ts';
import { createPrepaidServiceEdge, type ServiceEdgeOptions } from './prepaidEdge.ts';
import { BearerRefusal } from './serviceFailures.ts';

const CALL_TIMEOUT_MS = 30_000;

export interface QuavPrepaidEdgeOptions {
  baseUrl: string;
  /** Asked before each call. What it throws reaches the caller as it is. */
  getBearer: () => Promise<string>;
  edge?: Partial<ServiceEdgeOptions>;
  defaultTimeoutMs?: number;
}

/** The partner's service, spoken to from the page itself. */
export function createQuavPrepaidEdge(options: QuavPrepaidEdgeOptions): PrepaidEdge {
  const { baseUrl, getBearer, edge, defaultTimeoutMs = CALL_TIMEOUT_MS } = options;
  assertBareHttpsOrigin(baseUrl);
  if (!Number.isFinite(defaultTimeoutMs) || defaultTimeoutMs <= 0)
    throw new Error('quav-commerce-prepaid: defaultTimeoutMs must be a positive number');
  const transport = createGrpcWebTransport({
    baseUrl,
    defaultTimeoutMs,
    interceptors: [createQuavBearerInterceptor(getBearer)],
    // Another address would get the bearer, too.
    fetch: (input, init) => fetch(input, { ...init, redirect: 'error' }),
  });
  return createPrepaidServiceEdge(transport, { inlineCheckout: 'stripe-hosted', ...edge });
}

export function assertBareHttpsOrigin(baseUrl: string): void {
  const url = URL.parse(baseUrl);
  if (!url) throw new Error('quav-commerce-prepaid: baseUrl is not a URL');
  const { protocol, pathname, search, hash, username, password } = url;
  if (protocol !== 'https:' || pathname !== '/' || search + hash + username + password !== '')
    throw new Error('quav-commerce-prepaid: baseUrl must be a bare https origin');
}

const createQuavBearerInterceptor =
  (getBearer: () => Promise<string>): Interceptor =>
  (next) =>
  async (request) => {
    let token;
    try {
      token = await getBearer();
    } catch (error) {
      throw new BearerRefusal(error);
    }
    request.header.set('Authorization', `Bearer ${token}`);
    return next(request);
  };
