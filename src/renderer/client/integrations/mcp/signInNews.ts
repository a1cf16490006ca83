import type { McpServerSummary } from '../../../../contracts/host/connectors.ts';
import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import type { KitToastNotice } from '../../../platform/app-kit/banner/KitToast.tsx';
import { connectorKeyOf } from './connectorKeys.ts';
import type { McpStore } from './mcpStore.ts';
import type { SignInHandoffEntry } from './signInHandoff.ts';

/** What became of a sign-in. One that nobody has finished in time has the problem `timedOut`, and may still end well. */
export type SignInNews =
  | { kind: 'connected'; name: string; serverId: string; note?: SignInNote }
  | { kind: 'problem'; name: string; problem: SignInHandoffEntry };

type SignInNote = Pick<KitToastNotice, 'description' | 'action'>;

interface Deps {
  signIns: CellView<ReadonlyMap<string, SignInHandoffEntry>>;
  knownServers: McpStore['knownServers'];
}

/** Tells what becomes of sign-ins that began where nothing else shows it, such as in a menu. */
export function createSignInNews({ signIns, knownServers }: Deps) {
  const news = createCell<SignInNews | null>(null, { name: 'sign-in-news' });
  /** Those that are waited for, by connector. */
  const followed = new Map<string, { name: string; isLate: boolean }>();
  const connectedRow = (key: string) =>
    shownValue(knownServers.get())?.servers.find(
      (row) => connectorKeyOf(row) === key && ['connected', 'initializing'].includes(row.status),
    );
  const look = () => {
    for (const [key, one] of followed) {
      const { name, isLate } = one;
      const problem = signIns.get().get(key);
      if (problem?.status === 'waiting') continue;
      // Its page still waits in the browser, and whoever finishes there is connected.
      if (problem?.status === 'timedOut') {
        if (!isLate) news.set({ kind: 'problem', name, problem });
        one.isLate = true;
        continue;
      }
      followed.delete(key);
      const row = connectedRow(key);
      if (problem) news.set({ kind: 'problem', name, problem });
      else if (row) news.set({ kind: 'connected', name, serverId: row.id });
      // The rest was given up by the user.
      else if (isLate) news.set(null);
    }
  };
  const stop = signIns.subscribe(look);
  return {
    news,
    tellEndOf(row: McpServerSummary) {
      followed.set(connectorKeyOf(row), { name: row.name, isLate: false });
      look();
    },
    /** Adds what else is worth knowing to the news that a server is connected, while they show. */
    addNote(serverId: string, note: SignInNote) {
      const shown = news.get();
      if (shown?.kind === 'connected' && shown.serverId === serverId) news.set({ ...shown, note });
    },
    dismiss: () => news.set(null),
    reset() {
      followed.clear();
      news.set(null);
    },
    dispose: stop,
  };
}
