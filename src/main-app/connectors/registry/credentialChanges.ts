import { DEFAULT_MCP_ACCOUNT_KEY } from '../../../foundation/model/connectors/mcpAccountKey.ts';
import type { McpDisplayServer } from './displayServer.ts';

/** Tells the sign-ins that this app has brought about from those of another device. */
export interface CredentialChanges {
  /** The next read of the account's servers will tell of it. */
  expect(signedIn: { server: string; accountKey: string }, suitePluginIds: readonly string[]): void;
  /** Whether the new rows tell of no other sign-ins, nor of one that has ended. */
  takeSignedInCredentialChanges(rows: readonly McpDisplayServer[]): boolean;
}

export function createCredentialChanges(): CredentialChanges {
  let last: ReadonlyMap<string, Credential> | null = null;
  const servers = new Set<string>();
  const plugins = new Set<string>();
  return {
    expect({ server, accountKey }, suitePluginIds) {
      servers.add(keyOf(server, accountKey));
      for (const id of suitePluginIds) plugins.add(id);
    },
    takeSignedInCredentialChanges(rows) {
      const before = last;
      const now = new Map(rows.flatMap(credentialsOf));
      last = now;
      if (!before) return true;
      const changed = [...new Set([...before.keys(), ...now.keys()])].filter(
        (key) => (before.get(key)?.hasToken ?? false) !== (now.get(key)?.hasToken ?? false),
      );
      const expected = changed.map((key) => {
        const pluginId = (now.get(key) ?? before.get(key))?.pluginId;
        const isExpected = servers.has(key) || (pluginId !== undefined && plugins.has(pluginId));
        return { key, pluginId, isExpected };
      });
      for (const { key, pluginId = '' } of expected) {
        servers.delete(key);
        plugins.delete(pluginId);
      }
      return expected.every(({ isExpected }) => isExpected);
    },
  };
}

interface Credential {
  hasToken: boolean;
  pluginId: string | undefined;
}

const keyOf = (server: string, accountKey: string) => `${server}\n${accountKey}`;

const credentialsOf = ({
  serverIdentifier: server,
  accounts,
  hasDefaultSlotToken = false,
  pluginId,
}: McpDisplayServer): [string, Credential][] =>
  (accounts ?? [{ accountKey: DEFAULT_MCP_ACCOUNT_KEY, hasToken: hasDefaultSlotToken }]).map(
    ({ accountKey, hasToken }) => [keyOf(server, accountKey), { hasToken, pluginId }],
  );
