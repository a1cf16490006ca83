import type { ReviewInstructions } from '../../../contracts/host/desktopSettings.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { clientRefusal } from '../transport/failures.ts';

/** Where a rule was saved, and whose words it has. */
export type RuleSaveRecord = NonNullable<ArgsOf<'setAutoReviewInstructions'>['save']>;

type WriteInstructions = (
  instructions: ReviewInstructions,
  save?: RuleSaveRecord,
) => Promise<ReviewInstructions>;

export type AutoReviewInstructionsStore = ReturnType<typeof createAutoReviewInstructionsStore>;

export function createAutoReviewInstructionsStore(deps: HostReadDeps & Pick<ModuleDeps, 'session'>) {
  const { desktop, session } = deps;
  const { snapshots, load, refresh, heal, write, reset, dispose } = createHostResource(deps, {
    domain: 'auto_review',
    operation: 'getAutoReviewInstructions',
    read: () => desktop.getAutoReviewInstructions(),
  });
  const saves = createTaskQueue();

  /** A write replaces all rules, so saves take turns. One that waited never reaches the next account. */
  function inTurn<Result>(work: (write: WriteInstructions) => Promise<Result>): Promise<Result> {
    const account = session.accountScope();
    return saves.run(() =>
      work(async (instructions, save) => {
        if (account.aborted)
          throw clientRefusal(failureCodes.accountChanged, 'Another account is signed in now.');
        return write(() => desktop.setAutoReviewInstructions({ instructions, ...(save && { save }) }));
      }),
    );
  }

  async function readFresh(): Promise<ReviewInstructions | undefined> {
    await refresh();
    // The backend's news of the last save may have begun a newer read.
    while (snapshots.get().status === 'loading' && !session.isDisposed) await load();
    const state = snapshots.get();
    return state.status === 'ready' ? state.value : undefined;
  }

  const setInstructions: WriteInstructions = (instructions, save) => inTurn((set) => set(instructions, save));
  return {
    snapshots,
    load,
    refresh,
    setInstructions,
    /** Reads, and lets `change` write with no other save between. It gets no rules when the read failed. */
    withFresh: <Result>(
      change: (fresh: ReviewInstructions | undefined, write: WriteInstructions) => Promise<Result>,
    ) => inTurn(async (set) => change(await readFresh(), set)),
    noteReconnect: heal,
    reset,
    dispose,
  };
}

/** Where the user's team reviews pull requests. */
export function createPrReviewStore(deps: HostReadDeps) {
  const { snapshots, load, refresh, heal, reset, dispose } = createHostResource(deps, {
    domain: 'pr_review',
    operation: 'getMivrenPrReviewPreferences',
    read: () => deps.desktop.getMivrenPrReviewPreferences(),
  });
  return { snapshots, load, refresh, noteReconnect: heal, reset, dispose };
}
