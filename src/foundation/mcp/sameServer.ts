import { isCommandServer, type McpServerConfig } from './mcpConfig.ts';

/** Whether what was entered for one, secrets included, may go to the other as well. */
export function isSameMcpServer(one: McpServerConfig, other: McpServerConfig): boolean {
  if (isCommandServer(one)) return isCommandServer(other) && one.command === other.command;
  return !isCommandServer(other) && originOf(one.url) === originOf(other.url);
}

/** Other schemes have none, so there only the very same address will do. */
function originOf(address: string): string {
  const url = URL.parse(address);
  return url && url.origin !== 'null' ? url.origin : address;
}
