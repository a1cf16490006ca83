import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { roleClassOf, sendNonceOf } from '../rows/entryTraits.ts';

/** An entry, and what came before it: tells replies to it from late ones to earlier messages. */
export interface UnseenMark {
  mark: TranscriptEntry;
  turnIds: ReadonlySet<string>;
  userMessageIds: ReadonlySet<string>;
  /** Before the mark the user had sent a file, and nothing has come since. */
  unseenTurnIsOlder: boolean;
}

const isTurn = ({ kind }: TranscriptEntry) =>
  kind === 'message' || kind === 'send-message' || kind === 'user-attachment';
const turnIdOf = (entry: TranscriptEntry) =>
  entry.kind === 'message' || entry.kind === 'send-message' ? entry.requestId : undefined;

export function unseenMarkOf(entries: readonly TranscriptEntry[], index: number): UnseenMark | undefined {
  const mark = entries[index];
  if (!mark) return undefined;
  const before = entries.slice(0, index);
  const isOwnTurn = (entry: TranscriptEntry) =>
    entry.kind === 'user-attachment'
      ? sendNonceOf(entry) !== null && sendNonceOf(entry) === sendNonceOf(mark)
      : turnIdOf(mark) !== undefined && turnIdOf(entry) === turnIdOf(mark);
  const lastEarlier = before.findLast((entry) => isTurn(entry) && !isOwnTurn(entry));
  return {
    mark,
    turnIds: new Set(before.flatMap((entry) => turnIdOf(entry) ?? [])),
    userMessageIds: new Set(
      before.filter((entry) => entry.kind === 'message' && roleClassOf(entry) === 'user').map(({ id }) => id),
    ),
    unseenTurnIsOlder: lastEarlier?.kind === 'user-attachment' && !entries.slice(index + 1).some(isTurn),
  };
}

/** Whether a Bot's message answers something older than the mark. */
export function isEarlierTurnReply(entry: TranscriptEntry, unseen: UnseenMark): boolean {
  const { mark, turnIds, userMessageIds, unseenTurnIsOlder } = unseen;
  if (entry.kind !== 'send-message') return false;
  const markTurn = mark.kind === 'message' ? mark.requestId : undefined;
  if (markTurn && entry.requestId)
    return entry.requestId !== markTurn && (turnIds.has(entry.requestId) || unseenTurnIsOlder);
  const { replyTo } = entry;
  // An answer may quote what the user has quoted.
  return replyTo !== undefined && replyTo !== mark.replyTo && userMessageIds.has(replyTo);
}
