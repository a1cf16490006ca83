import { useCallback } from 'react';
import { useViewedSessionId } from '../../../client/selection/useViewedSessionId.ts';
import type { TranscriptSnapshot } from '../../../client/transcript/snapshot.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { showEntry } from '../../entry-views/pieces/TranscriptInteractions.tsx';
import { quotedPreviewOf } from '../../entry-views/reply-quote/replyPreview.ts';
import { useOtherAuthorName } from '../../references/EntryPreview.tsx';
import { useShownTranscript } from '../../references/shownTranscript.ts';
import { PromptReplyPill } from './PromptReplyPill.tsx';

export interface DraftReplyProps {
  agentId: string;
  replyToId: string;
  quote: string | undefined;
  onClear(): void;
}

/** The message that the draft answers: the quoted part, or else its beginning. */
export function DraftReply({ agentId, replyToId, quote, onClear }: DraftReplyProps) {
  const shown = useShownTranscript();
  const authorNameOf = useOtherAuthorName(agentId);
  const entry = useStoreSelector(
    useClient().transcript.snapshotsFor(agentId, { sessionId: useViewedSessionId(agentId) }),
    useCallback(
      ({ entries }: TranscriptSnapshot) => entries.findLast(({ id }) => id === replyToId),
      [replyToId],
    ),
    Object.is,
  );
  const replied = entry ?? shown?.resolveEntry(replyToId);
  const author = replied ? authorNameOf(replied) : null;
  // A message that is missing here just isn't loaded: if it had been deleted, the draft would no longer reply to it.
  const preview = replied || quote ? quotedPreviewOf(replied, quote) : null;
  const open = () => shown && showEntry(shown, replyToId);
  return <PromptReplyPill author={author} preview={preview} onOpen={open} onClear={onClear} />;
}
