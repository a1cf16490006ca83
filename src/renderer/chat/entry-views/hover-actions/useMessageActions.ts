import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { OPTIMISTIC_ID_PREFIX } from '../../../client/send/sendFormats.ts';
import { roleClassOf } from '../../rows/entryTraits.ts';
import { useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';

export interface MessageHandlers {
  onCopy?: () => Promise<void>;
  onDownload?: () => void;
  onExpand?: () => void;
  replyQuote?: string;
}

export interface MessageActions {
  isReplyActionVisible: boolean;
  canReact: boolean;
  hasActions: boolean;
  handleReply(): void;
  handleCreateThread: (() => void) | null;
}

/** A message that only this page knows has no id yet that the Bot could find. */
export const hasArrived = ({ id }: TranscriptEntry): boolean => !id.startsWith(OPTIMISTIC_ID_PREFIX);

export function useMessageActions(
  entry: TranscriptEntry,
  isReactingWithheld: boolean,
  { onCopy, onDownload, onExpand, replyQuote }: MessageHandlers,
): MessageActions {
  const { isReadOnly, canReply, onReply, onCreateThread } = useTranscriptInteractions();
  const takesReplies = roleClassOf(entry) !== 'other' && hasArrived(entry);
  const canReact = !isReadOnly && !isReactingWithheld && !onExpand;
  // A read-only view may still let the reader reply elsewhere.
  const isReplyActionVisible = takesReplies && onReply !== undefined && (canReply ?? !isReadOnly);
  const startsThread = onCreateThread && !isReadOnly && takesReplies && !entry.taskId;
  return {
    canReact,
    isReplyActionVisible,
    hasActions: Boolean(canReact || isReplyActionVisible || startsThread || onCopy || onDownload || onExpand),
    handleReply() {
      if (takesReplies) onReply?.({ replyToId: entry.id, ...(replyQuote !== undefined && { replyQuote }) });
    },
    handleCreateThread: startsThread ? () => onCreateThread(entry.id) : null,
  };
}
