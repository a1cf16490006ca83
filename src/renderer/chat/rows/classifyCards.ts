import { cardListOf } from '../../../card-formats/entryCards.ts';
import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { entryKeyOf } from '../../client/entries/entryKey.ts';
import { isLastingAppGrant, localToolAskOf } from '../../client/entries/localToolAsk.ts';
import { awaitedMemberOf } from '../../client/entries/targetedAsk.ts';
import { widgetQuestionState } from '../../client/entries/widgetState.ts';
import { orderOf } from '../cards/order-outcomes/receipts.ts';
import { isInlineAttachment } from './entryTraits.ts';
import type { FoldOptions } from './foldOptions.ts';
import { contentRunsOf } from './textRuns.ts';
import { breakOf, type EntryRow, type TranscriptRow } from './transcriptRow.ts';

/** Null for a plain row, including one of a type that this version doesn't know. */
export type SendMessageClass = 'card' | 'waiting' | 'prompt' | 'outcome' | null;

/** Whether a request waits for somebody other than the viewer. */
export type WaitingLookup = (entry: SendMessageEntry) => boolean;

const CARD_TYPES = new Set([
  'app-secrets-request',
  'appearance-picker',
  'auto-review-approval',
  'calendar-event',
  'canvas',
  'connector',
  'connectors',
  'credential-request',
  'mivren-agent',
  'email-draft',
  'email-offer',
  'listener-connect',
  'meeting-join-consent',
  'mobile-tool-permission',
  'notifications-enable',
  'onepassword-connect',
  'phone-call',
  'scm-connect',
  'secret-request',
  'slack-connect',
  'slack-draft',
  'meeting-chat-draft',
  'imessage-draft',
  'user-form',
  'virtual-card-approval',
]);

const isAskPending = ({ message: { ask } }: SendMessageEntry) =>
  isUnknownRecord(ask) && ask.status === 'pending';

export const createWaitingLookup =
  (viewer: FoldOptions['groupChatViewer']): WaitingLookup =>
  (entry) =>
    awaitedMemberOf(entry, viewer?.authId, viewer) !== null;

export function classifySendMessageRow(entry: TranscriptEntry, isWaiting: WaitingLookup): SendMessageClass {
  if (entry.kind !== 'send-message') return null;
  if (entry.boxRequestId) return 'card';
  if (isWaiting(entry)) return 'waiting';
  switch (entry.message.type) {
    case 'widget':
      if (orderOf(entry)) return 'card';
      return widgetQuestionState(entry).kind === 'question' ? 'prompt' : 'card';
    case 'local-tool-permission': {
      const ask = localToolAskOf(entry);
      return isAskPending(entry) || (ask && isLastingAppGrant(ask)) ? 'card' : 'outcome';
    }
    case 'connector-grant':
      return isAskPending(entry) ? 'card' : 'outcome';
    case 'attachment':
      return isInlineAttachment(entry) ? null : 'card';
    case 'text':
      return cardListOf(entry) ? 'card' : null;
    default:
      return CARD_TYPES.has(entry.message.type) ? 'card' : null;
  }
}

/** The words with which the Bot leads in to a card; they get a row above it. */
export function promptLineOf({ message: { type, content } }: SendMessageEntry): string | null {
  return type !== 'text' && typeof content === 'string' && content.trim() !== '' ? content : null;
}

export const promptRowKeyOf = (entry: TranscriptEntry): string => `${entryKeyOf(entry)}:prompt`;

/** The last pass: it splits entry rows, which the others merge. */
export const classifyRowCards = (rows: readonly TranscriptRow[], isWaiting: WaitingLookup): TranscriptRow[] =>
  rows.flatMap((row) => {
    if (row.kind === 'cloud-agent-group') return { ...row, isElevatedCard: true };
    if (row.kind !== 'entry' || row.entry.kind !== 'send-message') return row;
    const kind = classifySendMessageRow(row.entry, isWaiting);
    if (kind === null) return runRowsOf(row, row.entry);
    return kind === 'card' ? cardRowsOf(row, row.entry) : { ...row, oneLineState: kind };
  });

function cardRowsOf(row: EntryRow, entry: SendMessageEntry): TranscriptRow[] {
  if (promptLineOf(entry) === null) return [{ ...row, isElevatedCard: true }];
  const { precedingBreakEntry: _, ...card } = row;
  return [
    { kind: 'widget-prompt', id: promptRowKeyOf(entry), entry, ...breakOf(row) },
    { ...card, isElevatedCard: true },
  ];
}

/** The first run has the entry's own key, so that a growing message keeps its place when a table turns up in it. */
export const runRowKeyOf = (entry: TranscriptEntry, index: number): string =>
  index === 0 ? entryKeyOf(entry) : `${entryKeyOf(entry)}:run:${index}`;

const runRowsOf = (row: EntryRow, entry: SendMessageEntry): TranscriptRow[] =>
  contentRunsOf(entry)?.map((run, index) => ({
    kind: 'text-run',
    id: runRowKeyOf(entry, index),
    entry,
    run,
    ...(index === 0 && breakOf(row)),
  })) ?? [row];
