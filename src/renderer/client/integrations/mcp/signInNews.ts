import type { McpServerSummary } from '../../../../contracts/host/connectors.ts';
import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { connectorKeyOf } from './connectorKeys.ts';
import type { McpStore } from './mcpStore.ts';
import type { SignInHandoffEntry } from './signInHandoff.ts';

/** How a sign-in ended. Without `problem`, it is connected. */
export interface SignInNews {
  name: string;
  problem?: SignInHandoffEntry;
}

interface Deps {
  signIns: CellView<ReadonlyMap<string, SignInHandoffEntry>>;
  knownServers: McpStore['knownServers'];
}

/** Tells the end of sign-ins that began where nothing else shows it, such as in a menu. */
export function createSignInNews({ signIns, knownServers }: Deps) {
  const news = createCell<SignInNews | null>(null, { name: 'sign-in-news' });
  /** The names of those that are waited for, by connector. */
  const followed = new Map<string, string>();
  const isConnected = (key: string) =>
    shownValue(knownServers.get())?.servers.some(
      (row) => connectorKeyOf(row) === key && ['connected', 'initializing'].includes(row.status),
    );
  const look = () => {
    for (const [key, name] of followed) {
      const problem = signIns.get().get(key);
      if (problem?.status === 'waiting') continue;
      followed.delete(key);
      // The rest was given up by the user.
      if (problem) news.set({ name, problem });
      else if (isConnected(key)) news.set({ name });
    }
  };
  const stop = signIns.subscribe(look);
  return {
    news,
    tellEndOf(row: McpServerSummary) {
      followed.set(connectorKeyOf(row), row.name);
      look();
    },
    dismiss: () => news.set(null),
    reset() {
      followed.clear();
      news.set(null);
    },
    dispose: stop,
  };
}
