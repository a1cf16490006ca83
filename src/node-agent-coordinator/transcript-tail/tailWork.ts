import type { CoordinatorReport } from '../../contracts/coordinator/control.ts';
import type { KeyedTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import type { AgentState } from './agentState.ts';
import type { AgentStates } from './agentStates.ts';
import type { ResolveRowBodies } from './rowBodies.ts';
import type { TailTiming } from './timing.ts';
import type { TranscriptBackend } from './transcriptBackend.ts';

/** What all work on transcripts shares. Work on one transcript runs in its queue, a task at a time. */
export interface TailWork {
  backend: TranscriptBackend;
  states: AgentStates;
  queue: KeyedTaskQueue;
  resolveBodies: ResolveRowBodies;
  /** Whether the pages read this Bot's transcripts from here. */
  serves(agentId: string): boolean;
  /** Whether only the backend has them. */
  requires(agentId: string): boolean;
  log(line: string): void;
  noteRowLost(row: Omit<CoordinatorReport & { kind: 'tail-row-lost' }, 'kind'>): void;
  timing: TailTiming;
}

/** To be asked after each wait: whether the work on a state still has a point. */
export const isOpen = (
  { states, serves }: Pick<TailWork, 'states' | 'serves'>,
  state: AgentState,
  signal: AbortSignal,
): boolean => !signal.aborted && serves(state.agentId) && states.isCurrent(state);
