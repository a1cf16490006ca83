import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { batch } from '../../../foundation/resources/flushScheduler.ts';
import {
  type AccountRoster,
  type AccountRosterDeps,
  createAccountRoster,
  type RosterNotices,
} from './accountRoster.ts';
import type { AgentRow } from './agentRow.ts';
import { type FoundAgent, findAgent } from './findAgent.ts';
import { isProfileEditRolledBack } from './profileEdits.ts';
import { EMPTY_ROSTER, type RosterSnapshot } from './rosterSnapshot.ts';
import type { RosterWrites } from './rosterWrites.ts';
import type { InPlaceShare } from './sharing.ts';

export interface AcceptedRows {
  previous: readonly AgentRow[];
  next: readonly AgentRow[];
  /** Some are still those of the last run. */
  isRestored: boolean;
}

export interface RosterObserver {
  /** Called before the snapshot's subscribers hear of the rows. */
  onRowsAccepted?(rows: AcceptedRows): void;
  onAgentsDeleted?(ids: readonly string[]): void;
}

export interface RosterReader {
  snapshots: CellView<RosterSnapshot>;
  agentNow(id: string): AgentRow | undefined;
}

export interface RosterStore extends RosterReader, RosterWrites, RosterNotices {
  /** The shares that are running, by Bot. */
  inPlaceShares: CellView<ReadonlyMap<string, InPlaceShare>>;
  /** Asks the sources again before it gives up. Rejects when one that may have the Bot can't be read. */
  findAgent(id: string): Promise<FoundAgent>;
  /** Name of a Bot that has left the team list. */
  departedNameOf(id: string): string | null;
  /** The user has deleted the Bot in this window, or is about to. */
  isDeletedHere(id: string): boolean;
  /** How often the user has asked for the Bots again. */
  retryCount(): number;
  isProfileEditRolledBack(error: unknown): boolean;
  observeEntries(observer: RosterObserver): Stop;
  reset(): void;
  dispose(): void;
}

export type RosterStoreDeps = Omit<AccountRosterDeps, 'inPlaceShares' | 'onPublish' | 'onDeleted'>;

type Operations = AccountRoster['operations'];

/** The Bots of whoever is signed in. Each account gets a roster of its own behind this one, so none inherits anything. */
export function createRosterStore(deps: RosterStoreDeps): RosterStore {
  const snapshots = createCell(EMPTY_ROSTER, { name: 'roster' });
  const inPlaceShares = createCell<ReadonlyMap<string, InPlaceShare>>(new Map(), { name: 'in-place-shares' });
  const accepted = createListeners<[AcceptedRows]>();
  const deleted = createListeners<[readonly string[]]>();

  const onPublish = (next: RosterSnapshot) =>
    batch(() => {
      const before = snapshots.get();
      snapshots.set(next);
      const { agents, isShowingRestoredRoster: isRestored } = snapshots.get();
      if (agents.rows !== before.agents.rows || isRestored !== before.isShowingRestoredRoster)
        accepted.tell({ previous: before.agents.rows, next: agents.rows, isRestored });
    });
  const open = () => createAccountRoster({ ...deps, inPlaceShares, onPublish, onDeleted: deleted.tell });
  let account = open();
  let retries = 0;

  const forwarded = Object.fromEntries(
    (Object.keys(account.operations) as (keyof Operations)[]).map((name) => [
      name,
      (...args: unknown[]) => Reflect.apply(account.operations[name], undefined, args),
    ]),
  ) as unknown as Operations;

  return {
    ...forwarded,
    snapshots,
    inPlaceShares,
    agentNow: (id) => snapshots.get().agentsById.get(id),
    findAgent(id) {
      const { scope, operations } = account;
      const readAgain = () => {
        // A read in flight may be older than the Bot, or than the user's access to it.
        operations.noteServerRosterChanged({ jitterTeamAgentRefetch: false });
        operations.retry();
      };
      return findAgent(id, { snapshots, scope, readAgain });
    },
    departedNameOf: (id) => account.departedNameOf(id),
    isDeletedHere: (id) => account.isDeletedHere(id),
    retry() {
      retries++;
      account.operations.retry();
    },
    retryCount: () => retries,
    isProfileEditRolledBack,
    observeEntries({ onRowsAccepted, onAgentsDeleted }) {
      const stops = [
        onRowsAccepted && accepted.add(onRowsAccepted),
        onAgentsDeleted && deleted.add(onAgentsDeleted),
      ];
      return () => {
        for (const stop of stops) stop?.();
      };
    },
    reset() {
      account.dispose();
      account = open();
      inPlaceShares.set(new Map());
      onPublish(EMPTY_ROSTER);
    },
    dispose: () => account.dispose(),
  };
}
