import { mcpNetworkAllowlistRefusal, networkRefusalOf } from '../../foundation/mcp/networkRefusals.ts';
import { isLoopbackHostname } from '../../foundation/validate/webUrl.ts';

/** Every team of this cloud allows its Bots the servers on this computer, and no others. Null: allowed. */
export function refusalByNetworkPolicy({ name, url }: { name: string; url: URL }): string | null {
  if (url.protocol !== 'http:' && url.protocol !== 'https:')
    return mcpNetworkAllowlistRefusal.unavailable.otherScheme;
  if (isLoopbackHostname(url.hostname)) return null;
  return networkRefusalOf(name, url.hostname.startsWith('[') ? 'ipv6Address' : 'notAllowed');
}
