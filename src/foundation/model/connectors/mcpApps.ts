import { parseJsonOrUndefined } from '../../validate/json.ts';
import { text } from '../../validate/namedValidators.ts';
import { isUnknownRecord } from '../../validate/records.ts';
import { type Checked, rpcArray, rpcObject, rpcOptional } from '../../validate/rpcValidator.ts';

export const MCP_APP_SAVED_PAGE_UNAVAILABLE = 'The saved page of this app is no longer available.';
export const MCP_APP_CARD_UNAVAILABLE = 'This app is no longer available.';

const domains = rpcOptional(rpcArray(text));

/** The outside addresses that an app's page asks to reach. */
export const mcpAppCsp = rpcObject({
  connectDomains: domains,
  resourceDomains: domains,
  frameDomains: domains,
  baseUriDomains: domains,
});

const resourceMeta = rpcObject({ csp: rpcOptional(mcpAppCsp) });
export type McpAppResourceMeta = Checked<typeof resourceMeta>;

/** Null for what can't be read: such a page reaches nothing outside. */
export function parseMcpAppResourceMeta(json: string): McpAppResourceMeta | null {
  const parsed = parseJsonOrUndefined(json);
  // The protocol keeps an app's settings under `ui`.
  const checked = resourceMeta.check(isUnknownRecord(parsed) ? (parsed.ui ?? parsed) : parsed, []);
  return checked.ok ? checked.value : null;
}
