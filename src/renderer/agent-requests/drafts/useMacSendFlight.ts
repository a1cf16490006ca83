import { useCallback, useEffect } from 'react';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { useLocalAnswer, useSessionScopedKey } from '../../chat/answers/useLocalAnswer.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { draftModeOf } from '../../client/entries/draftEntry.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useDraftSendFlight } from './draftSendFlight.ts';

/**
 * The flight of a draft that may leave from this Mac. Each send gets an approval of its own, which is
 * retired as soon as the draft is no longer on its way.
 */
export function useMacSendFlight(
  entry: SendMessageEntry,
  retireMethod: 'retireLocalToolApproval' | 'retireMacMailSendApproval',
) {
  const { desktop } = useClient();
  const { agentId } = useTranscriptInteractions();
  const {
    value: heldId,
    peek,
    record,
    clear,
  } = useLocalAnswer('draft-approval', agentId, useSessionScopedKey(agentId, entry.id));
  const retire = useCallback(async () => {
    const approvalId = peek();
    if (approvalId === undefined) return;
    await desktop[retireMethod]({ approvalId });
    if (peek() === approvalId) clear();
  }, [desktop, retireMethod, peek, clear]);

  const flight = useDraftSendFlight(entry, async (current) => {
    // The send may have landed without a reply.
    if (!current || draftModeOf(current) !== 'sending') await retire();
  });
  const isLeftOver = heldId !== undefined && flight.pendingAction !== 'send';
  useEffect(() => {
    if (isLeftOver) reportOutcome('draft-approval', retire());
  }, [isLeftOver, retire]);

  async function newApprovalId() {
    await retire();
    const approvalId = crypto.randomUUID();
    record(approvalId);
    return approvalId;
  }
  return { flight, newApprovalId };
}
