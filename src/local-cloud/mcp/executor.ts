import { type CallToolResult, SdkHttpError, type Tool } from '@modelcontextprotocol/client';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import type { McpListingStatus } from '../../foundation/mcp/serverStatus.ts';
import type { CloudAccount } from '../world/accounts.ts';
import type { CloudServer } from './accountServers.ts';
import { needsGrant } from './allowedServers.ts';
import { credentialOf } from './credentials.ts';
import { withServer } from './dialServer.ts';
import { type WireResource, type WireResult, wireResourceOf, wireResultOf } from './toolResult.ts';
import { isSwitchedOff } from './toolRules.ts';

export interface ListedServer extends McpListingStatus {
  serverIdentifier: string;
  tools: Tool[];
}

/** Its message is for the Bot to read. */
export class ToolRefused extends Error {
  readonly needsAuth: boolean;
  constructor(message: string, { needsAuth = false } = {}) {
    super(message);
    this.needsAuth = needsAuth;
  }
}

const dial = <T>(account: CloudAccount, server: CloudServer, use: Parameters<typeof withServer<T>>[2]) =>
  withServer(server, credentialOf(account, server.serverIdentifier, server.accountKey)?.token, use);

const isSignInMissing = (error: unknown) => error instanceof SdkHttpError && error.status === 401;

export async function listServer(account: CloudAccount, server: CloudServer): Promise<ListedServer> {
  const { serverIdentifier } = server;
  try {
    const { tools } = await dial(account, server, (client) => client.listTools());
    return { serverIdentifier, status: 'connected', tools: needsGrant(account, server) ? [] : tools };
  } catch (error) {
    if (isSignInMissing(error)) return { serverIdentifier, status: 'needsAuth', tools: [] };
    return { serverIdentifier, status: 'error', statusDetail: errorMessage(error), tools: [] };
  }
}

/** The one way to a tool, for the app and for Bots. */
export async function callTool(
  account: CloudAccount,
  server: CloudServer,
  { name, args }: { name: string; args: Record<string, unknown> },
): Promise<CallToolResult> {
  if (isSwitchedOff(account, server, name))
    throw new ToolRefused(`Tool "${name}" is disabled for "${server.name}".`);
  if (needsGrant(account, server)) throw new ToolRefused(`"${server.name}" isn’t allowed yet.`);
  try {
    return await dial(account, server, (client) => client.callTool({ name, arguments: args }));
  } catch (error) {
    throw isSignInMissing(error)
      ? new ToolRefused(`"${server.name}" needs a sign-in.`, { needsAuth: true })
      : new ToolRefused(errorMessage(error));
  }
}

export const callToolForWire = (
  account: CloudAccount,
  server: CloudServer,
  call: Parameters<typeof callTool>[2],
): Promise<WireResult> =>
  callTool(account, server, call).then(wireResultOf, (error: unknown) => ({
    result: {
      case: 'error',
      value: {
        error: errorMessage(error),
        ...(error instanceof ToolRefused && { needsAuth: error.needsAuth }),
      },
    },
  }));

export const readResourceForWire = (
  account: CloudAccount,
  server: CloudServer,
  uri: string,
): Promise<WireResource> =>
  dial(account, server, (client) => client.readResource({ uri })).then(wireResourceOf, (error: unknown) => ({
    error: errorMessage(error),
  }));
