import {
  isCommandServer,
  type McpCommandServer,
  type McpRemoteServer,
  type McpServerConfig,
  mcpServerConfig,
} from '../../../foundation/mcp/mcpConfig.ts';
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

/** A server as the user describes it. */
export interface CustomServer {
  name: string;
  config: McpServerConfig;
}

export type ServerProblemCode =
  | 'invalid_json'
  | 'invalid_server'
  | 'unknown_type'
  | 'unknown_wrapper'
  | 'not_an_object'
  | 'no_server'
  | 'many_servers'
  | 'blank_name'
  | 'no_transport'
  | 'client_id_required';

export class CustomServerProblem extends Error {
  readonly code: ServerProblemCode;
  /** The part of what was typed that isn't known. */
  readonly part?: string | undefined;

  constructor(code: ServerProblemCode, message: string, part?: string) {
    super(message);
    this.part = part;
    this.name = 'CustomServerProblem';
    this.code = code;
  }
}

const UNREADABLE = 'This isn’t an MCP server in JSON.';

/** Reads one named server, alone or in the wrapper that other programs use. */
export function parseCustomServerJson(json: string): CustomServer {
  const parsed = parseJsonOrUndefined(json);
  if (parsed === undefined) throw new CustomServerProblem('invalid_json', UNREADABLE);
  if (!isUnknownRecord(parsed)) throw new CustomServerProblem('not_an_object', 'Expected a JSON object.');
  const isWrapped = Object.keys(parsed).length === 1 && isUnknownRecord(parsed.mcpServers);
  const [server, ...others] = Object.entries(isWrapped ? Object(parsed.mcpServers) : parsed);
  if (!server) throw new CustomServerProblem('no_server', 'No server defined.');
  if (others.length > 0) throw new CustomServerProblem('many_servers', 'Only one server can be defined.');
  const checked = mcpServerConfig.check(server[1], []);
  if (!checked.ok) throw unreadable(server);
  return { name: server[0].trim(), config: normalizeCustomServer(checked.value) };
}

/** Other programs write some settings differently, which the user can easily correct once the problem is named. */
function unreadable([name, server]: [string, unknown]): CustomServerProblem {
  if (isUnknownRecord(server)) {
    const { type, url, command } = server;
    if (typeof type === 'string' && !KNOWN_TYPES.has(type))
      return new CustomServerProblem('unknown_type', UNREADABLE, type);
    const holdsServers = Object.values(server).some(isUnknownRecord);
    if (url === undefined && command === undefined && holdsServers)
      return new CustomServerProblem('unknown_wrapper', UNREADABLE, name);
  }
  return new CustomServerProblem('invalid_server', UNREADABLE);
}

const KNOWN_TYPES: ReadonlySet<string> = new Set(['http', 'sse', 'stdio']);

const isBlank = (text: string | undefined) => !text?.trim();

/** Null when the server can be added. A missing transport comes before a missing name. */
export function validateCustomServer({ name, config }: CustomServer): CustomServerProblem | null {
  if (isCommandServer(config)) {
    if (isBlank(config.command)) return new CustomServerProblem('no_transport', 'Command is required.');
  } else {
    if (isBlank(config.url)) return new CustomServerProblem('no_transport', 'URL is required.');
    if (config.auth && isBlank(config.auth.CLIENT_ID) && !isBlank(config.auth.CLIENT_SECRET))
      return new CustomServerProblem(
        'client_id_required',
        'Client ID is required when a client secret is set.',
      );
  }
  if (isBlank(name))
    return new CustomServerProblem('blank_name', 'Server name is required and must be a non-empty string.');
  return null;
}

/** Without blanks around what was typed, and without what was left empty. */
export const normalizeCustomServer = (config: McpServerConfig): McpServerConfig =>
  isCommandServer(config) ? normalizeCommand(config) : normalizeRemote(config);

function normalizeCommand({ command, args = [], env = {}, ...others }: McpCommandServer): McpCommandServer {
  const given = args.map((arg) => arg.trim()).filter(Boolean);
  // A variable may well be empty, and blanks may belong to it.
  const named = Object.entries(env).flatMap(([key, value]) => (isBlank(key) ? [] : [[key.trim(), value]]));
  return {
    ...others,
    command: command.trim(),
    ...(given.length > 0 && { args: given }),
    ...(named.length > 0 && { env: Object.fromEntries(named) }),
  };
}

function normalizeRemote({ url, headers = {}, auth, tls, ...others }: McpRemoteServer): McpRemoteServer {
  const named = Object.entries(headers).flatMap(([key, value]) =>
    isBlank(key) || isBlank(value) ? [] : [[key.trim(), value.trim()]],
  );
  const address = url.trim();
  const clientId = auth?.CLIENT_ID.trim();
  const clientSecret = auth?.CLIENT_SECRET?.trim();
  const scopes = auth?.scopes?.map((scope) => scope.trim()).filter(Boolean) ?? [];
  return {
    ...others,
    // As it will be used, which adds a slash to "https://notes.example". A bar is allowed in a query, but would end the
    // address in a command.
    url: URL.parse(address)?.href.replaceAll('|', '%7C') ?? address,
    ...(named.length > 0 && { headers: Object.fromEntries(named) }),
    ...((clientId || clientSecret) && {
      auth: {
        CLIENT_ID: clientId ?? '',
        ...(clientSecret && { CLIENT_SECRET: clientSecret }),
        ...(scopes.length > 0 && { scopes }),
      },
    }),
    ...(tls?.caBundle?.trim() && { tls: { caBundle: tls.caBundle.trim() } }),
  };
}
