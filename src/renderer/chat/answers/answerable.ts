import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { type AnswerAddress, answerAddressOf, awaitedMemberOf } from '../../client/entries/targetedAsk.ts';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { useTranscriptInteractions } from '../entry-views/pieces/TranscriptInteractions.tsx';

/** May this viewer answer, and where does the answer go? */
export type Answerable =
  ({ kind: 'yes' } & AnswerAddress) | { kind: 'waits-for'; name: string } | { kind: 'no' };

export function useAnswerable(entry: SendMessageEntry): Answerable {
  const { agentId, sessionId = '', viewer, isReadOnly } = useTranscriptInteractions();
  const hasGroupChats = useFeatureGate('orvo_bot_group_chats');
  const awaited = awaitedMemberOf(entry, viewer?.viewerAuthId, { hasGroupChats });
  if (awaited) return { kind: 'waits-for', name: awaited.name };
  const askedAuthId = entry.targeted?.forUser?.authId;
  // For a moment after the start, nobody knows who the viewer is.
  if (isReadOnly || !agentId || (askedAuthId !== undefined && askedAuthId !== viewer?.viewerAuthId))
    return { kind: 'no' };
  return { kind: 'yes', ...answerAddressOf(entry, { agentId, sessionId }) };
}
