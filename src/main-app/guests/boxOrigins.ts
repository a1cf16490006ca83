import { VNC_PORTS } from '../../contracts/coordinator/gatewayWire.ts';
import type { BoxGatewayDescriptor } from '../../contracts/host/gatewayDescriptor.ts';
import { isLoopbackHostname } from '../../foundation/validate/webUrl.ts';

/** Where this box serves its pages. Addresses come with a Bot's words too, so only the box's descriptor is believed. */
export function boxOriginsOf({
  baseUrl,
  vncProxy,
}: Pick<BoxGatewayDescriptor, 'baseUrl' | 'vncProxy'>): string[] {
  if (vncProxy)
    return [vncProxy.primaryUrl, vncProxy.forkBaseUrl].flatMap((url) => URL.parse(url)?.origin ?? []);
  // A box on this computer has no proxy, and is reached at the ports that it names itself.
  if (!isLoopbackHostname(URL.parse(baseUrl)?.hostname ?? '')) return [];
  return Object.values(VNC_PORTS).flatMap((port) => [`http://localhost:${port}`, `http://127.0.0.1:${port}`]);
}
