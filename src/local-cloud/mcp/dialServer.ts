import { Client, SSEClientTransport, StreamableHTTPClientTransport } from '@modelcontextprotocol/client';
import { StdioClientTransport } from '@modelcontextprotocol/client/stdio';
import {
  isCommandServer,
  type McpRemoteServer,
  type McpServerConfig,
} from '../../foundation/mcp/mcpConfig.ts';
import { refusalByNetworkPolicy } from './networkPolicy.ts';
import { programOf } from './programs.ts';
import { JsonSchemaValidatorCache } from './schemaValidators.ts';

const jsonSchemaValidator = new JsonSchemaValidatorCache();

/** Opens a session for as long as `run` takes. */
export async function withServer<T>(
  { name, config }: { name: string; config: McpServerConfig },
  token: string | undefined,
  run: (client: Client) => Promise<T>,
): Promise<T> {
  const client = new Client({ name: 'local-cloud', version: '1.0.0' }, { jsonSchemaValidator });
  try {
    await client.connect(
      isCommandServer(config) ? commandRoad(config.command) : remoteRoad(name, config, token),
    );
    return await run(client);
  } finally {
    await client.close();
  }
}

function commandRoad(command: string): StdioClientTransport {
  const program = programOf(command);
  if (!program) throw new Error(`spawn ${command} ENOENT`);
  const [file, ...args] = program;
  // Variables that the user chooses could make Node run their code.
  return new StdioClientTransport({ command: file, args, env: {}, stderr: 'ignore' });
}

/** This cloud reaches nobody outside, and a redirect to another address gets none of the headers. */
function remoteRoad(
  name: string,
  { type, url: address, headers }: McpRemoteServer,
  token: string | undefined,
) {
  const url = new URL(address);
  const refusal = refusalByNetworkPolicy({ name, url });
  if (refusal !== null) throw new Error(refusal);
  const requestInit = { headers: { ...headers, ...(token && { authorization: `Bearer ${token}` }) } };
  return type === 'sse'
    ? new SSEClientTransport(url, { requestInit })
    : new StreamableHTTPClientTransport(url, { requestInit });
}
