import { isLoopbackHostname } from '../../foundation/validate/webUrl.ts';
import type { Schemes } from '../../desktop-runtime/contract/schemes.ts';
import type { CommerceEdge } from './account-data/commerceBearer.ts';

const SCHEME = 'tamb-billing';
const ADDRESS = `${SCHEME}://`;
const SERVICE = /^orvo_build_billing\.(PrepaidBilling|PaymentMethods|Plans)\/\w+$/;
/** The page's origin and cookies aren't passed on. */
const PASSED_ON = ['authorization', 'content-type', 'grpc-timeout', 'x-grpc-web', 'x-user-agent'];

/**
 * Where the partner's billing is. Pages call it themselves, but they can't reach a service on this computer, such as
 * the local cloud: the host then passes their calls on.
 */
export function openCommerceEdge({
  schemes,
  serviceUrl = '',
}: {
  schemes: Pick<Schemes, 'serve' | 'loadable'>;
  serviceUrl: string | undefined;
}): Pick<CommerceEdge, 'edgeBaseUrl' | 'pageBaseUrl'> {
  const service = URL.parse(serviceUrl);
  if (service?.protocol === 'https:') return { edgeBaseUrl: service.origin };
  if (service?.protocol !== 'http:' || !isLoopbackHostname(service.hostname)) return { edgeBaseUrl: null };
  schemes.serve(SCHEME, async (request) => {
    const path = request.url.slice(ADDRESS.length);
    if (request.method !== 'POST' || !SERVICE.test(path)) return new Response(null, { status: 404 });
    const headers = PASSED_ON.flatMap((name): [string, string][] => {
      const value = request.headers.get(name);
      return value === null ? [] : [[name, value]];
    });
    return fetch(`${service.origin}/${path}`, {
      method: 'POST',
      headers,
      body: await request.arrayBuffer(),
      redirect: 'manual',
      signal: request.signal,
    });
  });
  return { edgeBaseUrl: service.origin, pageBaseUrl: schemes.loadable(ADDRESS) };
}
