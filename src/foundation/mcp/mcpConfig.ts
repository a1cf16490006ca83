import { parseJsonOrUndefined } from '../validate/json.ts';
import { choice, text } from '../validate/namedValidators.ts';
import { payloadMapped, payloadRead } from '../validate/payload.ts';
import { isUnknownRecord } from '../validate/records.ts';
import {
  type Checked,
  rpcArray,
  rpcLiteral,
  rpcObject,
  rpcOptional,
  rpcRecord,
  rpcUnion,
  rpcUnknown,
} from '../validate/rpcValidator.ts';
import { withoutAbsent } from '../withoutAbsent.ts';

const MAX_CA_BUNDLE_LENGTH = 128 * 1024;

const texts = rpcRecord(text);
const enabledTools = rpcOptional(rpcArray(text));

const commandFields = rpcObject({
  type: rpcOptional(rpcLiteral('stdio')),
  command: text,
  args: rpcOptional(rpcArray(text)),
  env: rpcOptional(texts),
  envFile: rpcOptional(text),
  cwd: rpcOptional(text),
  enabledTools,
  /** An invalid value is left out, and the server is still accepted. */
  startupTimeoutSec: rpcOptional(
    payloadMapped(rpcUnknown(), (value) =>
      typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : undefined,
    ),
  ),
});
/** Started by a command in the user's box, and spoken to over its standard input and output. */
const mcpCommandServer = payloadMapped(commandFields, withoutAbsent);
export type McpCommandServer = Checked<typeof mcpCommandServer>;

const caBundle = payloadRead('certificates', (value) => {
  const bundle = typeof value === 'string' ? value.trim() : '';
  return bundle !== '' && bundle.length <= MAX_CA_BUNDLE_LENGTH ? bundle : null;
});

/** Reached by its address, from the backend. */
const mcpRemoteServer = rpcObject({
  type: rpcOptional(choice('http', 'sse')),
  url: text,
  headers: rpcOptional(texts),
  auth: rpcOptional(
    rpcObject({ CLIENT_ID: text, CLIENT_SECRET: rpcOptional(text), scopes: rpcOptional(rpcArray(text)) }),
  ),
  tls: rpcOptional(rpcObject({ caBundle: rpcOptional(caBundle) })),
  placement: rpcOptional(choice('server', 'client')),
  enabledTools,
});
export type McpRemoteServer = Checked<typeof mcpRemoteServer>;

/** The first form that takes an entry decides its kind. */
export const mcpServerConfig = rpcUnion(mcpCommandServer, mcpRemoteServer);
export type McpServerConfig = Checked<typeof mcpServerConfig>;

export const isCommandServer = (config: McpServerConfig): config is McpCommandServer => 'command' in config;

/** All servers that an account, or a Bot, declares itself. */
export interface McpConfig {
  mcpServers: Record<string, McpServerConfig>;
}

const document = rpcObject({ mcpServers: rpcRecord(mcpServerConfig) });

/** Null unless the text holds the servers, each in a known form, and nothing beside them. */
export function parseMcpConfig(json: string): McpConfig | null {
  const parsed = parseJsonOrUndefined(json);
  if (!isUnknownRecord(parsed) || Object.keys(parsed).length !== 1) return null;
  const checked = document.check(parsed, []);
  return checked.ok ? checked.value : null;
}
