import { isLoopbackHostname } from '../../foundation/validate/webUrl.ts';

const SETTING = 'Orvo Bot settings > Network > Allowed destinations';

/** Every team of this cloud allows its Bots the servers on this computer, and no others. Null: allowed. */
export function networkRefusalOf({ name, url }: { name: string; url: URL }): string | null {
  if (url.protocol !== 'http:' && url.protocol !== 'https:')
    return "This MCP server is refused: its URL's scheme is not http or https, so Orvo Bot cannot reach it.";
  if (isLoopbackHostname(url.hostname)) return null;
  return url.hostname.startsWith('[')
    ? `MCP server "${name}" refused: the Orvo Bot network allowlist (${SETTING}) cannot name an IPv6 address. Use the server's host name (for a Tailnet device, its MagicDNS name) or an IPv4 address instead.`
    : `MCP server "${name}" refused: it is not on your team's Orvo Bot network allowlist (${SETTING}). A team admin can add it.`;
}
