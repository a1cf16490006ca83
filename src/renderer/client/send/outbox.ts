import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { Clock, Handle } from '../../../foundation/clock.ts';
import { normalizeSessionId } from '../../../foundation/model/bots/sessionIds.ts';
import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { TaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { WindowHolds } from '../persistence/windowHolds.ts';
import { logicalNonceOf } from '../transcript/nonces.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import type { AttachmentPort } from './commitFiles.ts';
import type { ComposerDraft } from './drafts/composerDraft.ts';
import type { DraftsStore } from './drafts/draftsStore.ts';
import type { JournalStorage } from './journalStorage.ts';
import type { QuickChatDrafts } from './quickChatDrafts.ts';
import type { FilesCommit } from './measures/openMeasures.ts';
import type { OutboxTranscript, SendKey } from './outboxTranscript.ts';
import type { QueuedSendReport } from './queuedReports.ts';
import { optimisticSendEntriesOf } from './sendFormats.ts';
import type { SendNews } from './sendNews.ts';
import type { PromptRecord, SendRecord } from './sendRecord.ts';
import { type SendEvent, type SendState, stateAfter, storedStateOf } from './sendState.ts';

/** A stored send, with what only this page knows of it. */
export interface OpenSend {
  record: PromptRecord;
  state: SendState;
  /**
   * What is working on the send. Nothing else starts meanwhile. With `elsewhere`, another window delivers it, and this
   * one only shows it: see `followedSends.ts`.
   */
  lock: 'attempt' | 'user' | 'elsewhere' | null;
  /** Settles the call that waits for the first answer. */
  caller: (PromiseWithResolvers<void> & { isResend: boolean }) | null;
  ackWindow?: Handle;
  /** Stops the upload of its files while that goes on. */
  upload?: AbortController | undefined;
  /** Called once, when the attempt that goes on is over. */
  onAttemptEnded?: (() => void) | undefined;
  /** Since when it waits for earlier prompts of other windows, on the monotonic clock. */
  waitsSinceMs?: number;
  /** It is from an earlier page, and the box hasn't been asked about it yet. */
  isUnresolved?: boolean;
  isAgentRunningAtStart?: boolean;
  reported?: QueuedSendReport['outcome'];
}

/** A prompt that went back to a composer. */
export interface ReturnedPrompt {
  agentId: string;
  parkedSlotKey: string;
  draft: ComposerDraft;
}

export interface SendRefusal {
  /** The slot key of the composer beneath the conversation. */
  chatKey: string;
  failureCode: string;
  /** In the words of whoever refused it. */
  reason: string;
  /** Null for a prompt that stays in the conversation, as a failed row. */
  returned: ReturnedPrompt | null;
}

export type SendResolution =
  | { nonce: string; outcome: 'accepted' | 'deleted' }
  | { nonce: string; outcome: 'failed'; failure: ClientFailure; registryCode: string };

export type RestoreResolution = Omit<
  Extract<ArgsOf<'reportReconciliation'>, { kind: 'send_journal_restore' }>,
  'kind'
>;

export interface SendJournalOptions {
  /** The plain source: a prompt that it refuses for want of a port waits here. */
  source: Pick<CoordinatorSource, 'sendPrompt' | 'promptAcceptanceStatus' | 'subscribeTransportState'>;
  transcript: OutboxTranscript;
  drafts: Pick<DraftsStore, 'handOver' | 'giveBack' | 'dropCopies' | 'settled'>;
  attachments: AttachmentPort;
  clock: Clock;
  language(): string;
  /** Whether nothing arrives from the cloud either, so that a failed attempt is no surprise. */
  isOffline(): boolean;
  isAgentRunning(agentId: string): boolean;
  onNoAccess(agentId: string): void;
  /** The words are in their Bot's chat again, which may be gone itself. */
  onWordsReturned(prompt: { agentId: string; words: string }): void;
  onResolved(resolved: SendResolution): void;
  onFilesCommitted?(commit: FilesCommit): void;
  /** Called when the row begins to say that the prompt hasn't arrived. It still may. */
  onUndelivered?(nonce: string): void;
  onRestoreResolution(resolution: RestoreResolution): void;
  onQueuedSendEnded(report: QueuedSendReport): void;
}

/** One account's open sends. Work that outlasts the account finishes in its storage, and shows nothing. */
export interface Outbox extends SendJournalOptions {
  readonly accountSlot: string;
  /** All open sends by their logical nonce. */
  readonly sends: Map<string, OpenSend>;
  readonly lifetime: AbortSignal;
  readonly storage: JournalStorage;
  readonly leftPrompts: Pick<QuickChatDrafts, 'drop'>;
  /** By logical nonce: what this window delivers. */
  readonly holds: WindowHolds;
  /** For changes of several writes, which a restore must not find half done. */
  readonly moves: TaskQueue;
  /** Settles once no more messages are being taken out of the Bot's conversation. */
  removalFrom(agentId: string): Promise<unknown> | undefined;
  onRefused(refusal: SendRefusal): void;
  tellWindows(what: SendNews['what'], nonce: string, record?: SendRecord): void;
  noteProgress(nonce: string, fraction: number | null): void;
}

export const findSend = (outbox: Outbox, nonce: string): OpenSend | undefined =>
  outbox.sends.get(logicalNonceOf(nonce));

/**
 * Asked after every wait: the echo may have come meanwhile, the user may have acted, or the account may have changed.
 */
export const isOpen = (outbox: Outbox, send: OpenSend): boolean =>
  !outbox.lifetime.aborted && findSend(outbox, send.record.nonce) === send;

export const sendKeyOf = ({ nonce, input }: PromptRecord): SendKey => ({
  agentId: input.agentId,
  sessionId: normalizeSessionId(input.sessionId),
  nonce,
});

export function showSend({ transcript, lifetime }: Outbox, send: OpenSend): void {
  if (lifetime.aborted) return;
  const { record, state, isAgentRunningAtStart: isAgentRunningAtSendStart } = send;
  const { nonce, draftRecovery, createdAtMs, queuedAtMs } = record;
  const { agentId, sessionId } = sendKeyOf(record);
  const entries = optimisticSendEntriesOf(nonce, draftRecovery, createdAtMs);
  const shown = { nonce, entries, state, queuedAtMs, isAgentRunningAtSendStart };
  transcript.insertOptimistic(agentId, shown, { sessionId });
}

export function hideSend({ transcript, lifetime }: Outbox, { record }: OpenSend): void {
  if (!lifetime.aborted) transcript.removeOptimistic(sendKeyOf(record));
}

export const recordOf = ({ record, state }: Pick<OpenSend, 'record' | 'state'>): SendRecord => ({
  ...record,
  ...storedStateOf(state),
});

interface Step {
  event?: SendEvent;
  facts?: Partial<PromptRecord>;
}

const sendAfter = ({ record, state }: OpenSend, { event, facts }: Step) => ({
  record: { ...record, ...facts },
  state: event ? stateAfter(state, event) : state,
});

/**
 * What the next page needs to know is stored as well. It could find that out again by asking the box, so a failed
 * write is reported, and undoes nothing.
 */
export function advance(
  outbox: Outbox,
  send: OpenSend,
  event: SendEvent,
  facts?: Partial<PromptRecord>,
): void {
  const before = storedStateOf(send.state);
  Object.assign(send, sendAfter(send, { event, facts }));
  if (!facts && structuralEquals(before, storedStateOf(send.state))) return;
  reportOutcome('send-journal', outbox.storage.write(outbox.accountSlot, recordOf(send)));
}

/** For what must be stored before it is acted on. */
export async function storeStep(outbox: Outbox, send: OpenSend, step: Step): Promise<void> {
  await outbox.storage.write(outbox.accountSlot, recordOf(sendAfter(send, step)));
  Object.assign(send, sendAfter(send, step));
}

/** The draft that the send consumed must be gone first: after a crash, only the record would tell that it was sent. */
export async function removeRecord(outbox: Outbox, record: PromptRecord): Promise<void> {
  await outbox.drafts.settled();
  await outbox.storage.remove(outbox.accountSlot, record);
  outbox.tellWindows('ended', record.nonce);
  outbox.holds.release(logicalNonceOf(record.nonce));
}

export function closeSend(outbox: Outbox, send: OpenSend): void {
  send.ackWindow?.dispose();
  outbox.sends.delete(logicalNonceOf(send.record.nonce));
}

export function releaseCaller(send: OpenSend): void {
  send.caller?.resolve();
  send.caller = null;
}
