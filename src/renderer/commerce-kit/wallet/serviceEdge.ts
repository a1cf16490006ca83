import type { Interceptor } from '@connectrpc/connect';
import { createGrpcWebTransport } from '@connectrpc/connect-web';
import type { PrepaidEdge } from '../../client/credits/prepaid.ts';
import type { CommerceEdge } from '../client/commerceEdge.ts';
import { createPaymentMethodsEdge } from './paymentMethodsEdge.ts';
import { createPlansEdge } from './plansEdge.ts';
import { createPrepaidServiceEdge, type ServiceEdgeOptions } from './prepaidEdge.ts';
import { BearerRefusal } from './serviceFailures.ts';

const CALL_TIMEOUT_MS = 30_000;

interface ServiceOptions {
  baseUrl: string;
  /** Asked before each call. What it throws reaches the caller as it is. */
  getBearer: () => Promise<string>;
  defaultTimeoutMs?: number;
}

export interface QuavPrepaidEdgeOptions extends ServiceOptions {
  edge?: Partial<ServiceEdgeOptions>;
}

/** The partner's wallets, spoken to from the page itself. */
export const createQuavPrepaidEdge = ({ edge, ...service }: QuavPrepaidEdgeOptions): PrepaidEdge =>
  createPrepaidServiceEdge(createServiceTransport(service), { inlineCheckout: 'stripe-hosted', ...edge });

/** The partner's plans and payment methods. This app itself leaves them to the billing page. */
export function createQuavCommerceEdge(service: ServiceOptions): CommerceEdge {
  const transport = createServiceTransport(service);
  return { ...createPaymentMethodsEdge(transport), ...createPlansEdge(transport) };
}

function createServiceTransport({ baseUrl, getBearer, defaultTimeoutMs = CALL_TIMEOUT_MS }: ServiceOptions) {
  assertBareHttpsOrigin(baseUrl);
  if (!Number.isFinite(defaultTimeoutMs) || defaultTimeoutMs <= 0)
    throw new Error('quav-commerce-prepaid: defaultTimeoutMs must be a positive number');
  return createGrpcWebTransport({
    baseUrl,
    defaultTimeoutMs,
    interceptors: [createQuavBearerInterceptor(getBearer)],
    // Another address would get the bearer, too.
    fetch: (input, init) => fetch(input, { ...init, redirect: 'error' }),
  });
}

function assertBareHttpsOrigin(baseUrl: string): void {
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
