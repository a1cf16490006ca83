import {
  type TeachRecordingStatus,
  teachRecordingStatus,
} from '../../../contracts/coordinator/teachRecording.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import { malformedReplyFailure } from '../transport/failures.ts';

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

export function createTeachRecordingStore({
  source,
  session,
}: Pick<ModuleDeps, 'source' | 'session'>): TeachRecordingStore {
  const snapshots = createCell(IDLE, { name: 'teach-recording' });
  const accounts = createStaleGuard();
  const reads = createStaleGuard();

  const checked = async (answer: Promise<unknown>): Promise<TeachRecordingStatus> => {
    const read = teachRecordingStatus.check(await answer, []);
    if (!read.ok) throw malformedReplyFailure('The answer about the recording is malformed.');
    return read.value;
  };
  /**
   * The answer to a command outranks that of any read which ran beside it. If it is lost, the box is asked: a finished
   * recording that was taken for lost would never be given to the Bot to learn from.
   */
  const command = async (
    answer: Promise<unknown>,
    isAsWanted: (status: TeachRecordingStatus) => boolean,
  ): Promise<void> => {
    const isStale = accounts.watch();
    const status = await withLostWriteCheck(
      checked(answer),
      () => checked(source.getTeachRecordingStatus()),
      isAsWanted,
      session.accountScope(),
    );
    if (isStale()) return;
    reads.invalidate();
    snapshots.set(status);
  };

  return {
    snapshots,
    async refresh() {
      const isStale = reads.supersede();
      const status = await checked(source.getTeachRecordingStatus({ demand: 'background' }));
      if (!isStale()) snapshots.set(status);
    },
    start: (agentId) =>
      command(source.startTeachRecording({ agentId }), (status) => status.agentId === agentId),
    stop: (agentId, { save }) =>
      command(source.stopTeachRecording({ agentId, save }), (status) => status.agentId !== agentId),
    reset() {
      accounts.invalidate();
      reads.invalidate();
      snapshots.set(IDLE);
    },
  };
}
