import { type OrderedStamp, rosterReplicaKey } from '../../../contracts/coordinator/gatewayWire.ts';
import type { PageEvents } from '../../../contracts/coordinator/pageEvents.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { Demand } from '../../../foundation/edge/portSession.ts';
import { ClientError, type ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { createSingleFlight } from '../../../foundation/resources/singleFlight.ts';
import { createReplica } from '../../platform/stores/replica.ts';
import type { ResyncHooks } from '../box/reconciliation.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import { type BoxRows, type RosterUpsert, upsertAgent } from './mergeRows.ts';
import { createReadRetry } from './readRetry.ts';
import { createResyncWatch } from './resyncWatch.ts';
import { indexRows, parseAgentRows, parseRowFields } from './rosterRows.ts';

export interface BoxRosterView extends BoxRows {
  isComplete: boolean;
  isResyncing: boolean;
  isFetching: boolean;
  failure: ClientFailure | null;
}

/** The Bots that the box lists, kept in step by its numbered events. A gap in them leads to a whole read. */
export interface BoxRoster {
  view(): BoxRosterView;
  ingestAgentsEvent(event: PageEvents['agents-event']): void;
  ingestSeed(seed: PageEvents['agents-roster-seed']): void;
  /** Only a person's read wakes a sleeping box, so it takes the place of one in flight. */
  read(demand: Demand): void;
  noteReconnect(): void;
  dispose(): void;
}

export interface BoxRosterDeps {
  source: Pick<CoordinatorSource, 'listAgents'>;
  clock: Clock;
  resyncHooks?: ResyncHooks | undefined;
  /** `isWhole`: a whole roster was taken. */
  onChange(change: { isWhole: boolean }): void;
}

const COMPLETE = { kind: 'complete-roster' };
const WAITING_EVENTS = 200;

const replicaOf = (initialValue: BoxRows) =>
  createReplica<BoxRows, RosterUpsert>({
    replicaKey: rosterReplicaKey,
    expectedCoverageKind: COMPLETE.kind,
    initialValue,
    bufferLimit: WAITING_EVENTS,
    applyEvent: upsertAgent,
  });

function boxRowsOf(raws: readonly unknown[], activeAgentId?: string): BoxRows {
  const rows = parseAgentRows(raws);
  return {
    selectedId: activeAgentId || (rows.find((row) => row.isActive)?.id ?? null),
    rows: indexRows(rows),
  };
}

export function createBoxRoster({ source, clock, resyncHooks, onChange }: BoxRosterDeps): BoxRoster {
  let replica = replicaOf(boxRowsOf([]));
  let newest: OrderedStamp | null = null;
  let isComplete = false;
  let failure: ClientFailure | null = null;
  let nextDemand: Demand = 'background';

  const resync = createResyncWatch(resyncHooks, WAITING_EVENTS);

  const isResyncing = () => replica.view().status === 'resyncing';
  const placeNow = () => ({ heard: newest, attemptId: replica.view().currentResyncAttemptId });

  const installRead = (raws: readonly unknown[], { heard, attemptId }: ReturnType<typeof placeNow>) => {
    const value = boxRowsOf(raws);
    const epoch = value.rows.values().next().value?.snapshotEpoch;
    const view = replica.view();
    if (epoch !== undefined)
      replica.ingestSnapshot({
        replicaKey: rosterReplicaKey,
        epoch,
        // The rows include at least what had been heard when they were asked for.
        throughSequence: heard?.epoch === epoch ? heard.sequence : 0,
        coverage: COMPLETE,
        value,
        ...(attemptId !== null && { attemptId }),
      });
    // Without an epoch, these rows can't be told from older ones once events have been applied.
    else if (attemptId === view.currentResyncAttemptId && (view.epoch === null || isResyncing()))
      replica = replicaOf(value);
    isComplete = true;
    failure = null;
  };

  const reading = createSingleFlight({
    async read() {
      const demand = nextDemand;
      nextDemand = 'background';
      resync.noteRead();
      return { asked: placeNow(), raws: await source.listAgents({ demand }) };
    },
    install({ raws, asked }) {
      installRead(raws, asked);
      changed(true);
    },
    installFailure(error) {
      if (!(error instanceof ClientError)) throw error;
      failure = error.failure;
      changed(false);
    },
  });
  const backoff = createReadRetry('box-roster-retry', clock, {
    failure: () => failure,
    isInFlight: () => reading.isInFlight,
    retry: () => read('background'),
  });

  function changed(isWhole: boolean) {
    resync.follow(replica.view());
    // After a failure the backoff sets the pace, or each streamed word would ask again.
    if (isResyncing() && !failure) void reading.run();
    backoff.evaluate();
    onChange({ isWhole });
  }
  function read(demand: Demand) {
    nextDemand = demand;
    resync.follow(replica.view());
    void (demand === 'person' ? reading.runLatest() : reading.run());
    changed(false);
  }

  const ingestUpsert = (upsert: RosterUpsert, ordered: OrderedStamp | undefined) => {
    if (ordered) return replica.ingestEvent({ ordered, event: upsert });
    const wasResyncing = isResyncing();
    replica = replicaOf(upsertAgent(replica.view().value, upsert));
    if (wasResyncing) replica.reconnect();
  };

  return {
    view: () => ({
      ...replica.view().value,
      isComplete,
      isResyncing: isResyncing(),
      isFetching: reading.isInFlight,
      failure,
    }),
    ingestAgentsEvent({ kind, event }) {
      const { ordered, activeAgentId } = event;
      const isRepeated = ordered && ordered.epoch === newest?.epoch && ordered.sequence <= newest.sequence;
      if (ordered && !isRepeated) newest = ordered;
      if (kind === 'agent-upserted') {
        resync.noteEvent();
        ingestUpsert({ agent: parseRowFields(event.agent), activeAgentId }, ordered);
        return changed(false);
      }
      if (!Array.isArray(event.agents)) return;
      const value = boxRowsOf(event.agents, activeAgentId);
      const before = replica.view();
      if (ordered) {
        const coverage = event.coverage ?? COMPLETE;
        replica.ingestSnapshot({ ...ordered, throughSequence: ordered.sequence, coverage, value });
      } else replica = replicaOf(value);
      const isTaken = replica.view() !== before && !isResyncing();
      if (isTaken) {
        reading.supersede();
        isComplete = true;
        failure = null;
      }
      changed(isTaken);
    },
    ingestSeed({ agents, isNewestRoster }) {
      if (isComplete || !isNewestRoster) return;
      installRead(agents, placeNow());
      changed(true);
    },
    read,
    noteReconnect() {
      replica.reconnect();
      read('background');
    },
    dispose() {
      resync.abandon();
      reading.dispose();
      backoff.dispose();
    },
  };
}
