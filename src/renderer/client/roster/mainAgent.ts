import type { Clock } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { ClientError, type ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { createSingleFlight } from '../../../foundation/resources/singleFlight.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import { type AgentRow, isServerHosted } from './agentRow.ts';
import { createReadRetry } from './readRetry.ts';

/** `agentId` null: the user has no main Bot. */
export type MainAgentPointer =
  { kind: 'unknown'; failure?: ClientFailure } | { kind: 'known'; agentId: string | null };

export interface MainAgentStore {
  snapshots: CellView<MainAgentPointer>;
  /** From the first call on, the pointer is kept up to date, also for the next account. */
  load(): void;
  /** Reads it again, if anybody has asked for it. */
  retry(): void;
  /** The same once another Bot has been chosen elsewhere. */
  noteChanged(): void;
  /** Rejects when it is refused, and the pointer stays as it was. */
  setMainAgent(agentId: string): Promise<void>;
  /** Has the backend make a main Bot for a user without one. */
  ensureDefaultMainAgent(): ReturnType<CoordinatorSource['ensureDefaultMainAgent']>;
  connect(): void;
  reset(): void;
  dispose(): void;
}

/** The backend keeps the pointer, and knows no Bot in a box. */
export const canBeMain = (agent: AgentRow): boolean =>
  isServerHosted(agent) && agent.viewerIsOwner !== false && !agent.isGroup;

export interface MainAgentDeps {
  source: Pick<CoordinatorSource, 'getMainAgent' | 'setMainAgent' | 'ensureDefaultMainAgent'>;
  clock: Clock;
}

export function createMainAgentStore({ source, clock }: MainAgentDeps): MainAgentStore {
  const pointer = createCell<MainAgentPointer>({ kind: 'unknown' }, { name: 'main-agent' });
  let isWanted = false;
  let isConnected = false;
  let failure: ClientFailure | null = null;
  /** Tells the backend that the read follows a change. It may otherwise still name the previous Bot. */
  let followsChange = false;
  const turns = createTaskQueue();

  const reading = createSingleFlight({
    read: () => source.getMainAgent({ afterChange: followsChange }),
    install({ agentId }) {
      failure = null;
      followsChange = false;
      pointer.set({ kind: 'known', agentId });
      backoff.evaluate();
    },
    installFailure(error) {
      if (!(error instanceof ClientError)) throw error;
      failure = error.failure;
      if (pointer.get().kind === 'unknown') pointer.set({ kind: 'unknown', failure });
      backoff.evaluate();
    },
  });
  const read = async () => {
    if (isWanted && isConnected) await reading.runLatest();
  };
  const retry = () => void read();
  const backoff = createReadRetry('main-agent-retry', clock, {
    failure: () => failure,
    isInFlight: () => reading.isInFlight,
    retry,
  });

  return {
    snapshots: pointer,
    load() {
      if (isWanted) return;
      isWanted = true;
      retry();
    },
    retry,
    noteChanged() {
      followsChange = true;
      retry();
    },
    async setMainAgent(agentId) {
      // In turn, so that the last choice is the one that holds.
      await turns.run(() => source.setMainAgent({ agentId }));
      isWanted = true;
      // A read that began earlier names the Bot before this one.
      reading.supersede();
      pointer.set({ kind: 'known', agentId });
    },
    async ensureDefaultMainAgent() {
      const reply = await source.ensureDefaultMainAgent();
      isWanted = true;
      followsChange = true;
      await read();
      return reply;
    },
    connect() {
      isConnected = true;
      retry();
    },
    reset() {
      isConnected = false;
      failure = null;
      reading.supersede();
      backoff.evaluate();
      pointer.set({ kind: 'unknown' });
    },
    dispose() {
      reading.dispose();
      backoff.dispose();
    },
  };
}
