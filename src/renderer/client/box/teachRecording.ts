import {
  type TeachRecordingStatus,
  teachRecordingStatus,
} from '../../../contracts/coordinator/teachRecording.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { malformedReplyFailure } from '../transport/failures.ts';
import type { CoordinatorSource } from '../transport/source.ts';

/** The user shows one Bot a task. The box holds the recording, so it outlives the view and the app that began it. */
export interface TeachRecordingStore {
  snapshots: CellView<TeachRecordingStatus>;
  /** Wakes nothing. */
  refresh(): Promise<void>;
  start(agentId: string): Promise<void>;
  stop(agentId: string, options: { save: boolean }): Promise<void>;
  reset(): void;
}

const IDLE: TeachRecordingStatus = { state: 'idle', agentId: null };

export function createTeachRecordingStore({ source }: { source: CoordinatorSource }): TeachRecordingStore {
  const snapshots = createCell(IDLE, { name: 'teach-recording' });
  const accounts = createStaleGuard();
  const reads = createStaleGuard();

  const take = (reply: unknown) => {
    const read = teachRecordingStatus.check(reply, []);
    if (!read.ok) throw malformedReplyFailure('The answer about the recording is malformed.');
    snapshots.set(read.value);
  };
  /** The answer to a command outranks that of any read which ran beside it. */
  const command = async (answer: Promise<unknown>) => {
    const isStale = accounts.watch();
    const reply = await answer;
    if (isStale()) return;
    reads.invalidate();
    take(reply);
  };

  return {
    snapshots,
    async refresh() {
      const isStale = reads.supersede();
      const reply = await source.getTeachRecordingStatus({ demand: 'background' });
      if (!isStale()) take(reply);
    },
    start: (agentId) => command(source.startTeachRecording({ agentId })),
    stop: (agentId, { save }) => command(source.stopTeachRecording({ agentId, save })),
    reset() {
      accounts.invalidate();
      reads.invalidate();
      snapshots.set(IDLE);
    },
  };
}
