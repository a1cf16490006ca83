import {
  isCommandServer,
  type McpCommandServer,
  type McpRemoteServer,
} from '../../../foundation/mcp/mcpConfig.ts';
import type { CustomServer } from './customServer.ts';

export interface Pair {
  key: string;
  value: string;
}

/** What the form's fields hold. Those of the other kind are kept too, but never sent. */
export interface ServerFields {
  name: string;
  kind: 'remote' | 'command';
  url: string;
  headers: readonly Pair[];
  clientId: string;
  clientSecret: string;
  command: string;
  args: readonly string[];
  env: readonly Pair[];
  /** Settings that only the JSON has, as they were last read from there. */
  remoteOthers: Partial<McpRemoteServer>;
  commandOthers: Partial<McpCommandServer>;
}

export const NO_FIELDS: ServerFields = {
  name: '',
  kind: 'remote',
  url: '',
  headers: [],
  clientId: '',
  clientSecret: '',
  command: '',
  args: [],
  env: [],
  remoteOthers: {},
  commandOthers: {},
};

const pairsOf = (record: Record<string, string> = {}): Pair[] =>
  Object.entries(record).map(([key, value]) => ({ key, value }));
const recordOf = (pairs: readonly Pair[]): Record<string, string> =>
  Object.fromEntries(pairs.filter(({ key, value }) => key || value).map(({ key, value }) => [key, value]));

export function fieldsOf({ name, config }: CustomServer, before: ServerFields = NO_FIELDS): ServerFields {
  if (isCommandServer(config)) {
    const { command, args = [], env, ...commandOthers } = config;
    return { ...before, name, kind: 'command', command, args, env: pairsOf(env), commandOthers };
  }
  const { url, headers, auth, ...others } = config;
  return {
    ...before,
    name,
    kind: 'remote',
    url,
    headers: pairsOf(headers),
    clientId: auth?.CLIENT_ID ?? '',
    clientSecret: auth?.CLIENT_SECRET ?? '',
    remoteOthers: { ...others, ...(auth && { auth }) },
  };
}

export function serverOf(fields: ServerFields): CustomServer {
  const { name, url, headers, clientId, clientSecret, command, args, env } = fields;
  if (fields.kind === 'command')
    return { name, config: { ...fields.commandOthers, command, args: [...args], env: recordOf(env) } };
  const auth = { ...fields.remoteOthers.auth, CLIENT_ID: clientId, CLIENT_SECRET: clientSecret };
  return { name, config: { ...fields.remoteOthers, url, headers: recordOf(headers), auth } };
}
