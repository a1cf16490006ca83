import type { ReviewInstructions } from '../../../contracts/host/desktopSettings.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { createHostResource, type HostReadDeps, refreshIfRead } from '../reads/hostReads.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';

const MAX_SAVE_ATTEMPTS = 5;

type SaveArgs = ArgsOf<'setAutoReviewInstructions'>;

/** Where a rule was saved, and whose words it has. */
export type RuleSaveRecord = NonNullable<SaveArgs['save']>;

type WriteInstructions = (
  instructions: ReviewInstructions,
  save?: RuleSaveRecord,
) => Promise<ReviewInstructions>;

export type AutoReviewInstructionsStore = ReturnType<typeof createAutoReviewInstructionsStore>;

export function createAutoReviewInstructionsStore(deps: HostReadDeps & Pick<ModuleDeps, 'session'>) {
  const { desktop, session } = deps;
  const { snapshots, load, refresh, write, reset, dispose } = createHostResource(deps, {
    domain: 'auto_review',
    operation: 'getAutoReviewInstructions',
    read: () => desktop.getAutoReviewInstructions(),
  });
  const saves = createTaskQueue();

  const put = (save: SaveArgs) =>
    withLostWriteCheck(
      desktop.setAutoReviewInstructions(save),
      () => desktop.getAutoReviewInstructions(),
      (now) => areJsonValuesEqual(now, save.instructions),
      session.accountScope(),
    );
  /** A write replaces all rules, so saves take turns. */
  const inTurn = <Result>(work: (set: (save: SaveArgs) => Promise<ReviewInstructions>) => Promise<Result>) =>
    saves.run(() => work((save) => write(() => put(save))));

  async function readFresh(): Promise<ReviewInstructions | undefined> {
    await refresh();
    // The backend's news of the last save may have begun a newer read.
    while (snapshots.get().status === 'loading' && !session.isDisposed) await load();
    const state = snapshots.get();
    return state.status === 'ready' ? state.value : undefined;
  }

  /**
   * Reads, and lets `change` write over exactly what was read. When another window or computer has saved in
   * between, it runs again. It gets no rules when the read failed.
   */
  const withFresh = <Result>(
    change: (fresh: ReviewInstructions | undefined, write: WriteInstructions) => Promise<Result>,
  ) =>
    inTurn(async (set) => {
      for (let attempt = 1; ; attempt++) {
        const basedOn = await readFresh();
        try {
          return await change(basedOn, (instructions, save) => set({ instructions, basedOn, save }));
        } catch (error) {
          const wasOvertaken =
            error instanceof ClientError && error.failure.code === failureCodes.rulesChanged;
          if (!wasOvertaken || attempt === MAX_SAVE_ATTEMPTS) throw error;
        }
      }
    });

  /** Waits for running saves. If it read during one, the old rules would show until that read ends. */
  const noteChanged = () => void saves.settled().then(() => refreshIfRead({ snapshots, refresh }));

  return {
    snapshots,
    load,
    refresh,
    withFresh,
    noteChanged,
    noteReconnect: noteChanged,
    reset,
    dispose,
  };
}
