import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { useDraftBodyAnswer } from '../../chat/answers/useDraftBodyAnswer.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useDraftRevisionHighlight } from './revision/useDraftRevisionHighlight.ts';

/** The body as the user has changed it, and until they have, what this draft changed in the one before it. */
export function useDraftBody(entry: SendMessageEntry, { canAct }: { canAct: boolean }) {
  const { agentId } = useTranscriptInteractions();
  const edited = useDraftBodyAnswer({ agentId, entryId: entry.id });
  const revision = useDraftRevisionHighlight(entry, { isEditable: canAct && edited.body === undefined });
  return { edited, revision };
}
