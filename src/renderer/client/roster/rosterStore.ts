import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { ClientError, type ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { createSingleFlight } from '../../../foundation/resources/singleFlight.ts';
import { type OrderedStamp, rosterReplicaKey } from '../../../contracts/coordinator/gatewayWire.ts';
import type { PageEvents, RosterRow } from '../../../contracts/coordinator/pageEvents.ts';
import { createReplica } from '../../platform/stores/replica.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import type { AgentRow } from './agentRow.ts';
import { type RosterList, rosterListOf, type RosterUpsert, upsertAgent } from './rosterRows.ts';

export interface RosterSnapshot {
  agents: RosterList;
  agentsById: ReadonlyMap<string, AgentRow>;
  /** All Bots are there, so one that isn't listed is gone. */
  hasCompleteRoster: boolean;
  loadState: 'loading' | 'ready' | 'failed';
  failure: ClientFailure | null;
}

export interface RosterStore {
  snapshots: CellView<RosterSnapshot>;
  agentNow(id: string): AgentRow | undefined;
  /** Reads the whole roster again. */
  refresh(): void;
  ingestAgentsEvent(event: PageEvents['agents-event']): void;
  ingestSeed(seed: PageEvents['agents-roster-seed']): void;
  connect(): void;
  noteReconnect(): void;
  reset(): void;
  dispose(): void;
}

const COMPLETE = 'complete-roster';
const WAITING_EVENTS = 200;
const noAgents: RosterList = { selectedId: null, rows: [] };
const empty: RosterSnapshot = {
  agents: noAgents,
  agentsById: new Map(),
  hasCompleteRoster: false,
  loadState: 'loading',
  failure: null,
};

const replicaOf = (initialValue: RosterList) =>
  createReplica<RosterList, RosterUpsert>({
    replicaKey: rosterReplicaKey,
    expectedCoverageKind: COMPLETE,
    initialValue,
    bufferLimit: WAITING_EVENTS,
    applyEvent: upsertAgent,
  });

/** The user's Bots, as the box and its events tell of them. */
export function createRosterStore({
  source,
}: {
  source: Pick<CoordinatorSource, 'listAgents'>;
}): RosterStore {
  const snapshots = createCell(empty, { name: 'roster' });
  let replica = replicaOf(noAgents);
  let newest: OrderedStamp | null = null;
  let isComplete = false;
  let failure: ClientFailure | null = null;

  const publish = () => {
    const { value: agents } = replica.view();
    snapshots.set({
      agents,
      agentsById: new Map(agents.rows.map((row) => [row.id, row])),
      hasCompleteRoster: isComplete,
      loadState: isComplete ? 'ready' : failure ? 'failed' : 'loading',
      failure,
    });
  };

  const installWhole = (
    rows: readonly RosterRow[],
    heard: OrderedStamp | null,
    attemptId?: number | null,
  ) => {
    const epoch = rows[0]?.snapshotEpoch;
    const value = rosterListOf(rows);
    if (typeof epoch === 'string')
      replica.ingestSnapshot({
        replicaKey: rosterReplicaKey,
        epoch,
        // The rows know at least what had been heard when they were asked for.
        throughSequence: heard?.epoch === epoch ? heard.sequence : 0,
        coverage: { kind: COMPLETE },
        value,
        ...(attemptId != null && { attemptId }),
      });
    // Without a place in the order, it can only take the place of everything.
    else replica = replicaOf(value);
  };

  const reading = createSingleFlight({
    async read() {
      const asked = { heard: newest, attemptId: replica.view().currentResyncAttemptId };
      return { ...asked, rows: await source.listAgents({ demand: 'background' }) };
    },
    install({ rows, heard, attemptId }) {
      installWhole(rows, heard, attemptId);
      isComplete = true;
      failure = null;
      publish();
      catchUp();
    },
    installFailure(error) {
      if (!(error instanceof ClientError)) throw error;
      failure = error.failure;
      publish();
    },
  });
  const catchUp = () => {
    if (replica.view().status === 'resyncing') void reading.run();
  };

  return {
    snapshots,
    agentNow: (id) => snapshots.get().agentsById.get(id),
    refresh: () => void reading.runLatest(),
    ingestAgentsEvent({ kind, event }) {
      const { ordered } = event;
      if (ordered) newest = ordered;
      if (kind === 'agent-upserted') {
        if (!ordered) return void reading.runLatest();
        replica.ingestEvent({ ordered, event });
      } else {
        const value = rosterListOf(event.agents, event.activeAgentId);
        reading.supersede();
        if (ordered)
          replica.ingestSnapshot({
            ...ordered,
            throughSequence: ordered.sequence,
            coverage: event.coverage ?? { kind: COMPLETE },
            value,
          });
        else replica = replicaOf(value);
        isComplete ||= replica.view().status === 'synced';
        failure = null;
      }
      publish();
      catchUp();
    },
    ingestSeed({ agents, isNewestRoster }) {
      if (isComplete || !isNewestRoster) return;
      installWhole(agents, newest);
      isComplete = true;
      publish();
    },
    connect: () => void reading.run(),
    noteReconnect() {
      replica.reconnect();
      catchUp();
    },
    reset() {
      reading.supersede();
      replica = replicaOf(noAgents);
      newest = null;
      isComplete = false;
      failure = null;
      publish();
    },
    dispose: reading.dispose,
  };
}
