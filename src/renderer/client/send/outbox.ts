import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { Clock, Handle } from '../../../foundation/clock.ts';
import { normalizeSessionId } from '../../../foundation/model/bots/sessionIds.ts';
import type { TaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { logicalNonceOf } from '../transcript/nonces.ts';
import type { OptimisticSend } from '../transcript/optimisticSends.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import type { AttachmentPort } from './commitFiles.ts';
import type { ComposerDraft } from './drafts/composerDraft.ts';
import type { DraftsStore } from './drafts/draftsStore.ts';
import type { JournalStorage } from './journalStorage.ts';
import type { OutboxTranscript, SendKey } from './outboxTranscript.ts';
import type { QueuedSendReport } from './queuedReports.ts';
import { optimisticSendEntriesOf } from './sendFormats.ts';
import { hasFailed, type SendRecord } from './sendRecord.ts';

/** A stored send, with what only this page knows of it. */
export interface OpenSend {
  record: SendRecord;
  /** From then on the box is asked before it goes out again, and no refusal brings it back to the composer. */
  mayHaveArrived: boolean;
  /** Of attempts in a row that got no answer. */
  failures: number;
  /** There is no way out at the moment, or an earlier send of its Bot is ahead. */
  isQueued: boolean;
  /** Asking again changes nothing, so later sends go past it. */
  isParked: boolean;
  /** The box has it, and hasn't shown it yet. */
  isResendWithheld: boolean;
  /** Who is working on it. Nobody else starts meanwhile. */
  lock: 'attempt' | 'user' | null;
  /** Whoever waits for the first answer. */
  caller: (PromiseWithResolvers<void> & { isResend: boolean }) | null;
  attemptedAtMs?: number;
  ackWindow?: Handle;
  /** While its files are being uploaded. */
  upload?: AbortController | undefined;
  isAgentRunningAtSendStart?: boolean;
  failedInPreviousSession?: boolean;
  /** It is from an earlier page, and the box hasn't been asked about it yet. */
  isUnresolved?: boolean;
  reported?: QueuedSendReport['outcome'];
}

/** A prompt that went back to a composer. */
export interface ReturnedPrompt {
  agentId: string;
  parkedSlotKey: string;
  draft: ComposerDraft;
}

export interface SendRefusal extends ReturnedPrompt {
  failureCode: string;
}

export interface SendResolution {
  nonce: string;
  outcome: 'accepted' | 'failed' | 'deleted';
}

export type RestoreResolution = Omit<
  Extract<ArgsOf<'reportReconciliation'>, { kind: 'send_journal_restore' }>,
  'kind'
>;

export interface SendJournalOptions {
  /** The plain one: what it refuses for want of a port waits here. */
  source: Pick<CoordinatorSource, 'sendPrompt' | 'promptAcceptanceStatus' | 'subscribeTransportState'>;
  transcript: OutboxTranscript;
  drafts: Pick<DraftsStore, 'handOver' | 'giveBack' | 'dropCopies' | 'settled'>;
  attachments: AttachmentPort;
  clock: Clock;
  language(): string;
  /** Nothing arrives from the cloud either, so a failed attempt is no surprise. */
  isOffline(): boolean;
  isAgentRunning(agentId: string): boolean;
  onNoAccess(agentId: string): void;
  onResolved(resolved: SendResolution): void;
  /** Its row now says that it hasn't arrived. It still may. */
  onUndelivered?(nonce: string): void;
  onRestoreResolution(resolution: RestoreResolution): void;
  onQueuedSendEnded(report: QueuedSendReport): void;
}

/** One account's open sends. Work that outlasts the account finishes in its storage, and shows nothing. */
export interface Outbox extends SendJournalOptions {
  readonly accountSlot: string;
  /** By logical nonce. */
  readonly sends: Map<string, OpenSend>;
  readonly lifetime: AbortSignal;
  readonly storage: JournalStorage;
  /** For changes of several writes, which a restore must not find half done. */
  readonly moves: TaskQueue;
  onRefused(refusal: SendRefusal): void;
  onWithdrawn(nonce: string): void;
  noteProgress(nonce: string, fraction: number | null): void;
}

export const openSendOf = (record: SendRecord, facts: Partial<OpenSend>): OpenSend => ({
  record,
  mayHaveArrived: false,
  failures: 0,
  isQueued: false,
  isParked: false,
  isResendWithheld: false,
  lock: null,
  caller: null,
  ...facts,
});

export const findSend = (outbox: Outbox, nonce: string): OpenSend | undefined =>
  outbox.sends.get(logicalNonceOf(nonce));

/** Asked after every wait: its echo, the user or another account may have come meanwhile. */
export const isOpen = (outbox: Outbox, send: OpenSend): boolean =>
  !outbox.lifetime.aborted && findSend(outbox, send.record.nonce) === send;

export const sendKeyOf = ({ nonce, input }: SendRecord): SendKey => ({
  agentId: input.agentId,
  sessionId: normalizeSessionId(input.sessionId),
  nonce,
});

function statusOf({ record, isQueued }: OpenSend): OptimisticSend['status'] {
  if (hasFailed(record)) return 'failed';
  if (record.awaitingHostDecision || record.phase === 'accepted-awaiting-echo') return 'accepted';
  return isQueued ? 'queued' : 'pending';
}

export function showSend({ transcript, lifetime }: Outbox, send: OpenSend): void {
  if (lifetime.aborted) return;
  const { record, attemptedAtMs, isAgentRunningAtSendStart, failedInPreviousSession, isResendWithheld } =
    send;
  const { nonce, draftRecovery, createdAtMs, queuedAtMs } = record;
  const { agentId, sessionId } = sendKeyOf(record);
  const shown: OptimisticSend = {
    nonce,
    status: statusOf(send),
    entries: optimisticSendEntriesOf(nonce, draftRecovery, createdAtMs),
    ...withoutAbsent({ queuedAtMs, attemptedAtMs, isAgentRunningAtSendStart, failedInPreviousSession }),
    ...(record.awaitingHostDecision && { isUndelivered: true, isResendWithheld }),
  };
  transcript.insertOptimistic(agentId, shown, { sessionId });
}

export function hideSend({ transcript, lifetime }: Outbox, { record }: OpenSend): void {
  if (!lifetime.aborted) transcript.removeOptimistic(sendKeyOf(record));
}

/** For what the next page can find out again by asking the box: a failed write is reported, and undoes nothing. */
export function noteInRecord(outbox: Outbox, send: OpenSend, change: Partial<SendRecord>): void {
  send.record = { ...send.record, ...change };
  reportOutcome('send-journal', outbox.storage.write(outbox.accountSlot, send.record));
}

/** For what must be stored before it is acted on. */
export async function storeInRecord(
  outbox: Outbox,
  send: OpenSend,
  change: Partial<SendRecord>,
): Promise<void> {
  await outbox.storage.write(outbox.accountSlot, { ...send.record, ...change });
  send.record = { ...send.record, ...change };
}

/** The draft that the send consumed must be gone first: after a crash, only the record would tell that it was sent. */
export async function removeRecord(outbox: Outbox, record: SendRecord): Promise<void> {
  await outbox.drafts.settled();
  await outbox.storage.remove(outbox.accountSlot, record);
}

export function closeSend(outbox: Outbox, send: OpenSend): void {
  send.ackWindow?.dispose();
  outbox.sends.delete(logicalNonceOf(send.record.nonce));
}

export function releaseCaller(send: OpenSend): void {
  send.caller?.resolve();
  send.caller = null;
}
