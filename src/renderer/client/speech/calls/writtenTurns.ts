import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { VoiceCallAttachmentMention } from '../../../../foundation/voice-call/attachmentMention.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import { type ForwardedTurn, TextForwardBatcher } from '../../../../foundation/voice-call/forwardBatcher.ts';

export interface Viewer {
  authId: string | null;
  /** The call is with a Bot of their own. */
  isOwner: boolean;
}

type Author = { id: string; kind?: string } | undefined;

const isTheViewer = (author: Author, viewer: Viewer): boolean =>
  author ? author.kind === 'mivren_user' && author.id === viewer.authId : viewer.isOwner;

function isWrittenBy(entry: TranscriptEntry, viewer: Viewer): boolean {
  const from = entry as { author?: Author } & Readonly<
    Record<'channel' | 'fromAgent' | 'channelSender' | 'fromUser', unknown>
  >;
  if (from.channel || from.fromAgent) return false;
  if (!from.author && (from.channelSender || from.fromUser)) return false;
  return isTheViewer(from.author, viewer);
}

/** What the viewer has written in the chat, as the model of their call reads it. */
export const VoiceCallTurnText = {
  isTheViewer,
  isWrittenBy,
  textOf(entry: TranscriptEntry, viewer: Viewer): string | null {
    if (!isWrittenBy(entry, viewer)) return null;
    if (entry.kind === 'user-attachment') {
      const { byteSize } = entry as { byteSize?: number };
      return VoiceCallAttachmentMention.of(entry.file_path, entry.file_name, byteSize);
    }
    return entry.kind === 'message' && entry.role === 'user' ? entry.content.trim() || null : null;
  },
};

/** What the caller writes during the call reaches its model too. */
export interface WrittenTurns {
  readonly texts: readonly string[];
  take(entry: TranscriptEntry, viewer: Viewer): void;
  dispose(): void;
}

export function createWrittenTurns({
  clock,
  forward,
}: {
  clock: Clock;
  forward(turn: ForwardedTurn): void;
}): WrittenTurns {
  const batcher = new TextForwardBatcher({ schedule: clock.schedule, now: clock.now, forward });
  const takenIds = new Set<string>();
  const texts: string[] = [];
  return {
    texts,
    take(entry, viewer) {
      const text = VoiceCallTurnText.textOf(entry, viewer);
      if (text === null || takenIds.has(entry.id)) return;
      takenIds.add(entry.id);
      texts.push(text);
      batcher.add({
        entryId: entry.id,
        batchId: ('batchId' in entry && entry.batchId) || '',
        kind: entry.kind === 'user-attachment' ? 'file' : 'text',
        text,
      });
    },
    dispose: () => batcher.dispose(),
  };
}
