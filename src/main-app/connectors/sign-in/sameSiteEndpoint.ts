import { isIP } from 'node:net';
import { getDomain } from 'tldts';
import { bareHostOf } from '../../../foundation/network/hosts.ts';
import { isNonPublicAddress } from '../../../foundation/network/publicAddresses.ts';
import { isLoopbackHostname } from '../../../foundation/validate/webUrl.ts';

const hostOf = (url: URL) => bareHostOf(url).toLowerCase().replace(/\.$/, '');

/** A host of a private network: by its address, by a bare name, or by the name that a tailnet gives it. */
function isPrivateHost(host: string): boolean {
  if (isLoopbackHostname(host)) return false;
  return isIP(host) !== 0 ? isNonPublicAddress(host) : !host.includes('.') || host.endsWith('.ts.net');
}

/** Whether somebody may sign in over plain HTTP: only within one private network, and on the server's own site. */
export function isSameSiteOAuthEndpoint(oauthEndpointUrl: string, mcpServerUrl: string): boolean {
  const endpoint = URL.parse(oauthEndpointUrl);
  const server = URL.parse(mcpServerUrl);
  if (!endpoint || !server || endpoint.protocol !== 'http:') return false;
  if (endpoint.username !== '' || endpoint.password !== '') return false;
  const [host, serverHost] = [hostOf(endpoint), hostOf(server)];
  if (!isPrivateHost(host) || !isPrivateHost(serverHost)) return false;
  const site = getDomain(host, { allowPrivateDomains: true });
  return site === null || site === getDomain(serverHost, { allowPrivateDomains: true });
}
