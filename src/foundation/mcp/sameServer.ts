import { areJsonValuesEqual } from '../validate/json.ts';
import { isCommandServer, type McpServerConfig } from './mcpConfig.ts';

/** Whether what was entered for one, secrets included, may go to the other as well. */
export function isSameMcpServer(one: McpServerConfig, other: McpServerConfig): boolean {
  // Commands such as `npx` run whatever their arguments name.
  if (isCommandServer(one))
    return (
      isCommandServer(other) &&
      one.command === other.command &&
      areJsonValuesEqual(one.args ?? [], other.args ?? [])
    );
  return !isCommandServer(other) && originOf(one.url) === originOf(other.url);
}

/** An address whose scheme has no origin matches only itself. */
function originOf(address: string): string {
  const url = URL.parse(address);
  return url && url.origin !== 'null' ? url.origin : address;
}
