const NETWORK = 'Orvo Bot settings > Network';

/** The texts that refuse a server because a team's network policy blocks it or can't be checked. */
export const mcpNetworkAllowlistRefusal = {
  /** What follows the server's name. */
  endings: {
    notAllowed: `refused: it is not on your team's Orvo Bot network allowlist (${NETWORK} > Allowed destinations). A team admin can add it.`,
    blockedSite: `refused: your team or one of your groups blocks this site for Orvo Bot (${NETWORK} > Blocked sites).`,
    ipv6Address: `refused: the Orvo Bot network allowlist (${NETWORK} > Allowed destinations) cannot name an IPv6 address. Use the server's host name (for a Tailnet device, its MagicDNS name) or an IPv4 address instead.`,
  },
  unavailable: {
    policyUnread: `This MCP server is unavailable right now: the team's Orvo Bot network allowlist (${NETWORK}) could not be checked. Try again shortly.`,
    formerTeam:
      'This MCP server is unavailable: your box is bound to a team you no longer belong to, so its Orvo Bot network allowlist cannot be checked. A new box is needed before it can be used.',
    noTeam:
      'This MCP server is unavailable: you are not on a team, so there is no Orvo Bot network allowlist to check it against.',
    otherScheme:
      "This MCP server is refused: its URL's scheme is not http or https, so Orvo Bot cannot reach it.",
  },
} as const;

export const networkRefusalOf = (
  serverName: string,
  ending: keyof typeof mcpNetworkAllowlistRefusal.endings,
): string => `MCP server "${serverName}" ${mcpNetworkAllowlistRefusal.endings[ending]}`;

const ENDINGS = Object.values(mcpNetworkAllowlistRefusal.endings);
const UNAVAILABLE: ReadonlySet<string> = new Set(Object.values(mcpNetworkAllowlistRefusal.unavailable));

/** Whether a server's failure is such a refusal, whatever the server is called. */
export const isNetworkRefusal = (detail: string): boolean =>
  UNAVAILABLE.has(detail) ||
  (detail.startsWith('MCP server "') && ENDINGS.some((ending) => detail.endsWith(`" ${ending}`)));
