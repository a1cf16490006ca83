import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import { createNotice, type Notice } from '../notices/notice.ts';
import type { TranscriptMembers } from '../transcript/transcriptModule.ts';
import { createReactionSends, type ReactionRequest, type ReactionSends } from './reactionSends.ts';

export interface ReactionsMembers {
  reactionSends: ReactionSends;
  reactionFailureNotice: Notice<{ isUnanswered: boolean }>;
}

export function createReactionsModule(
  deps: Pick<ModuleDeps, 'source' | 'clock' | 'reports'> & Pick<TranscriptMembers, 'transcript'>,
): ClientModule<ReactionsMembers, RootPorts> {
  const { source, clock, reports, transcript } = deps;
  const reactionFailureNotice = createNotice<{ isUnanswered: boolean }>('reaction-failure');

  const send = async ({ agentId, entryId, emoji, sessionId }: ReactionRequest) => {
    const startMs = clock.monotonicNow();
    const report = (outcome: 'accepted' | 'rejected') =>
      reports.reportReactionAck({
        outcome,
        ackMs: clock.monotonicNow() - startMs,
        conversationId: agentId,
        emoji,
      });
    try {
      await source.reactToMessage({ agentId, entryId, emoji, ...(sessionId && { sessionId }) });
      report('accepted');
    } catch (error) {
      report('rejected');
      throw error;
    }
  };
  const reactionSends = createReactionSends({
    send,
    transcript,
    clock,
    onFailed(error) {
      if (!(error instanceof ClientError)) captureError(error, { area: 'reaction' });
      reactionFailureNotice.raise({
        isUnanswered: error instanceof ClientError && error.failure.transportKind !== undefined,
      });
    },
  });
  const entriesFeed: RootPorts['entriesFeed'] = {
    onBaseline({ entries, source: from, ...thread }) {
      for (const entry of entries) reactionSends.reconcile(thread, entry);
      if (from.kind !== 'read') reactionSends.rereadHeldOutside(thread, entries);
    },
    onUpdated: ({ before, after, ...thread }) => reactionSends.reconcile(thread, after, before),
    onFetched: reactionSends.settleRead,
    onCleared: reactionSends.clearThread,
  };
  return {
    members: { reactionSends, reactionFailureNotice },
    ports: { entriesFeed },
    lifecycle: combineLifecycles(
      { reset: reactionSends.reset, dispose: reactionSends.reset },
      { reset: reactionFailureNotice.dismiss },
    ),
  };
}
