import { useCallback } from 'react';
import type { TranscriptSnapshot } from '../../../client/transcript/snapshot.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { showEntry } from '../../entry-views/pieces/TranscriptInteractions.tsx';
import { previewTextOf, useOtherAuthorName } from '../../references/EntryPreview.tsx';
import { useShownTranscript } from '../../references/shownTranscript.ts';
import { text } from '../messages.ts';
import { PromptReplyPill } from './PromptReplyPill.tsx';

export interface DraftReplyProps {
  agentId: string;
  replyToId: string;
  quote: string | undefined;
  onClear(): void;
}

/** The message that the draft answers: the quoted part, or else its beginning. */
export function DraftReply({ agentId, replyToId, quote, onClear }: DraftReplyProps) {
  const texts = useTexts();
  const shown = useShownTranscript();
  const authorNameOf = useOtherAuthorName(agentId);
  const entry = useStoreSelector(
    useClient().transcript.snapshotsFor(agentId),
    useCallback(
      ({ entries }: TranscriptSnapshot) => entries.findLast(({ id }) => id === replyToId),
      [replyToId],
    ),
    Object.is,
  );
  const replied = entry ?? shown?.resolveEntry(replyToId);
  const author = replied ? authorNameOf(replied) : null;
  const preview = quote ?? (replied ? previewTextOf(texts, replied) : texts.say(text.repliedMessage));
  const open = () => shown && showEntry(shown, replyToId);
  return <PromptReplyPill author={author} preview={preview} onOpen={open} onClear={onClear} />;
}
