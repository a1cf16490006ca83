import type {
  AppVisibility,
  PublishDecision,
  PublishProposal,
  PublishProposals,
} from '../../../contracts/coordinator/cloudAgents.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import { failureCodes } from '../transport/failureCodes.ts';

/** Nobody tells of the steps of a publish, nor of the review before it. */
const STEP_MS = 2000;

/** The review or the publish goes on by itself. */
export const isReviewOrPublishRunning = ({ status, review, publish = {} }: PublishProposal): boolean => {
  if (status === 'confirming' || (status === 'pending' && review?.state === 'running')) return true;
  const { step, unpublished } = publish;
  return (
    status === 'published' &&
    !unpublished &&
    step !== undefined &&
    !['ready', 'failed', 'unknown'].includes(step)
  );
};

export interface ProposalRef {
  bcId: string;
  proposalId: string;
}

/** The apps that runs propose to publish, by run. */
export function createPublishedApps({
  source,
  session,
  clock,
  onUnpublished,
}: Pick<ModuleDeps, 'source' | 'session' | 'clock'> & { onUnpublished(bcId: string): void }) {
  const timers = new Map<string, ReturnType<typeof createTimerSlot>>();
  const watched = new Map<string, number>();
  const lists = createKeyedResource<PublishProposals>({
    name: 'cloud-agent-proposals',
    lifetime: 'watched',
    unavailableCodes: [failureCodes.unavailable],
    clock,
    async read(bcId, signal) {
      // Looking at a card wakes no box.
      const list = await source.getCloudAgentPublishProposals({ bcId }, { signal, demand: 'background' });
      if (!signal.aborted) rereadWhileMoving(bcId, list);
      return list;
    },
  });
  const isWatched = (bcId: string) => (watched.get(bcId) ?? 0) > 0;

  function rereadWhileMoving(bcId: string, list: PublishProposals): void {
    const timer = timers.get(bcId) ?? createTimerSlot();
    timers.set(bcId, timer);
    timer.clear();
    if (list.kind !== 'listed' || !list.proposals.some(isReviewOrPublishRunning) || !isWatched(bcId)) return;
    timer.arm(
      createDelayPolicy({ name: 'published-apps-step', delayMs: STEP_MS, clock }).arm(() => {
        timer.fired();
        if (isWatched(bcId)) lists.refresh(bcId);
      }),
    );
  }
  const stopTimers = () => {
    for (const timer of timers.values()) timer.dispose();
    timers.clear();
  };
  /** Also after a refusal, which often says that the list is out of date. */
  const decide = async (bcId: string, decision: Promise<PublishDecision>) => {
    try {
      return await decision;
    } finally {
      await lists.reread(bcId);
    }
  };

  return {
    watch(bcId: string): CellView<ReadState<PublishProposals>> {
      const cell = lists.snapshotsFor(bcId);
      return {
        get: cell.get,
        subscribe(fn) {
          watched.set(bcId, (watched.get(bcId) ?? 0) + 1);
          const stops = [cell.subscribe(fn), lists.watch(bcId)];
          const list = shownValue(cell.get());
          if (list) rereadWhileMoving(bcId, list);
          return () => {
            watched.set(bcId, (watched.get(bcId) ?? 1) - 1);
            for (const stop of stops) stop();
          };
        },
      };
    },
    refresh: lists.refresh,
    /** A run that has moved may propose something new. */
    noteRunChanged(bcId: string): void {
      if (isWatched(bcId)) lists.refresh(bcId);
      else lists.expire(bcId);
    },
    confirm: (
      { bcId, proposalId }: ProposalRef,
      changes: { slug: string; visibility?: AppVisibility },
    ): Promise<PublishDecision> =>
      decide(bcId, source.confirmCloudAgentPublishProposal({ bcId, proposalId, ...changes })),
    dismiss: ({ bcId, proposalId }: ProposalRef): Promise<PublishDecision> =>
      decide(bcId, source.dismissCloudAgentPublishProposal({ bcId, proposalId })),
    async unpublish(bcId: string, slug: string): Promise<PublishDecision> {
      // A list that doesn't name the app, or only its next version, doesn't tell.
      const isPublishOf = (app: PublishProposal) => app.slug === slug && app.status === 'published';
      const unpublishing = withLostWriteCheck<PublishDecision>(
        source.unpublishCloudAgentPublishApp({ bcId, slug }),
        async () => {
          const now = await source.getCloudAgentPublishProposals({ bcId });
          return now.kind === 'listed' && now.proposals.find(isPublishOf)?.publish?.unpublished
            ? { kind: 'accepted' }
            : { kind: 'refused', reason: 'other', message: '' };
        },
        ({ kind }) => kind === 'accepted',
        session.accountScope(),
      );
      const answer = await decide(bcId, unpublishing);
      if (answer.kind === 'accepted') onUnpublished(bcId);
      return answer;
    },
    connect: lists.connect,
    noteReconnect: lists.noteReconnect,
    reset(): void {
      stopTimers();
      lists.reset();
    },
    dispose(): void {
      stopTimers();
      lists.dispose();
    },
  };
}

export type PublishedApps = ReturnType<typeof createPublishedApps>;
