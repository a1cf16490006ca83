import type { VoiceCallRating } from '../../../../foundation/model/accounts/feedbackReport.ts';
import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import type { FeedbackDialogStore } from '../../account/feedback.ts';
import type { ClientSession } from '../../clientModule.ts';
import type { CallRecords } from './callRecords.ts';
import type { CallSnapshot } from './callSnapshot.ts';

export type EndedCall = Pick<
  Extract<CallSnapshot, { phase: 'ending' }>,
  'callId' | 'agentId' | 'agentName' | 'conversationId' | 'hasBrokenOff'
>;

/** How the last call was, in the user's own view. */
export interface CallFeedback {
  /** The call that the user can still be asked about. */
  ended: CellView<EndedCall | null>;
  /** Answers whether it has arrived. Then, nobody asks again. */
  submit(call: EndedCall, of: { rating: VoiceCallRating['rating']; comment: string }): Promise<boolean>;
  dismiss(): void;
  dispose(): void;
}

/** Feedback needs words, and the user may have none. */
const NO_COMMENT = 'Rated without a comment.';

export function createCallFeedback({
  snapshots,
  records,
  feedback,
  session,
}: {
  snapshots: CellView<CallSnapshot | null>;
  records: Pick<CallRecords, 'readVoiceCallRecord'>;
  feedback: Pick<FeedbackDialogStore, 'submit'>;
  session: Pick<ClientSession, 'accountScope'>;
}): CallFeedback {
  const ended = createCell<EndedCall | null>(null, { name: 'ended-voice-call' });
  let last: CallSnapshot | null = null;
  const stop = snapshots.subscribe(() => {
    const before = last;
    last = snapshots.get();
    if (last) return ended.set(null);
    // The app knows enough of a call that failed or never began, and there is nothing to say of one without a word.
    if (before?.phase !== 'ending' || before.connectedAtMs === null) return;
    if (before.turns.length > 0 || before.hasBrokenOff) ended.set(before);
  });

  return {
    ended,
    async submit({ callId, agentId, conversationId }, { rating, comment }) {
      const account = session.accountScope();
      const record = await records.readVoiceCallRecord(agentId, callId);
      if (account.aborted) return false;
      const realtimeConversationId = conversationId ?? record?.realtimeConversationId;
      const answer = await feedback.submit({
        kind: 'voice-call',
        message: comment.trim() || NO_COMMENT,
        conversationId: agentId,
        voiceCall: {
          callId,
          rating,
          ...(record?.agentRequestId && { requestId: record.agentRequestId }),
          ...(realtimeConversationId && { realtimeConversationId }),
        },
      });
      if (answer.ok && ended.get()?.callId === callId) ended.set(null);
      return answer.ok;
    },
    dismiss: () => ended.set(null),
    dispose: stop,
  };
}
