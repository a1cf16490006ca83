import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import {
  type AnswerAddress,
  answerAddressOf,
  awaitedMemberOf,
  isForAnotherMember,
} from '../../client/entries/targetedAsk.ts';
import { useTranscriptInteractions } from '../entry-views/pieces/TranscriptInteractions.tsx';

/** May this viewer answer, and where does the answer go? */
export type Answerable =
  ({ kind: 'yes' } & AnswerAddress) | { kind: 'waits-for'; name: string } | { kind: 'no' };

export function useAnswerable(entry: SendMessageEntry): Answerable {
  const { agentId, sessionId = '', viewer, isReadOnly } = useTranscriptInteractions();
  const awaited = awaitedMemberOf(entry, viewer?.viewerAuthId);
  if (awaited) return { kind: 'waits-for', name: awaited.name };
  if (isReadOnly || !agentId || isForAnotherMember(entry, viewer?.viewerAuthId)) return { kind: 'no' };
  return { kind: 'yes', ...answerAddressOf(entry, { agentId, sessionId }) };
}
