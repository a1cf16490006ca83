import { DEFAULT_MCP_ACCOUNT_KEY } from '../../../foundation/model/connectors/mcpAccountKey.ts';
import type { McpDisplayServer } from './displayServer.ts';

/** Tells the app's own sign-ins from those made on another device. */
export interface CredentialChanges {
  /** The next read of the account's servers will show this sign-in. */
  expect(signedIn: { server: string; accountKey: string }, suitePluginIds: readonly string[]): void;
  /** Whether every sign-in that began or ended since the last rows was expected. */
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
