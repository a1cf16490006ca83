import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { clientRefusal } from '../transport/failures.ts';
import { type AccountJournal, createAccountJournal } from './accountJournal.ts';
import { hasContent } from './drafts/composerDraft.ts';
import { createJournalStorage } from './journalStorage.ts';
import { openQuickChatDrafts } from './quickChatDrafts.ts';
import type { SendJournalOptions, SendRefusal } from './outbox.ts';
import type { SendArgs } from './sendArgs.ts';
import type { SendRecord } from './sendRecord.ts';
import type { UserActions } from './userActions.ts';
import { createSendHolds, type SendNews, shareSendNews } from './sendNews.ts';

export interface SendJournal extends UserActions {
  /**
   * Resolves when the box has the prompt, or when it waits for a better moment. Rejects when it was refused: the text
   * is back in the composer that `draftSlotKey` names, or without one it is the caller's again.
   */
  sendPrompt(args: SendArgs): Promise<void>;
  /** While messages are taken out of a Bot's conversation, what is sent to it waits: it would be taken along. */
  holdWhile(agentId: string, removal: Promise<unknown>): void;
  /** Prompts that were refused when their sender had stopped waiting. */
  refusals: CellView<readonly SendRefusal[]>;
  dismissRefusals(chatKey: string): void;
  /** How far the upload of each send's files is, from 0 to 1, by nonce. */
  transferProgress: CellView<ReadonlyMap<string, number>>;
  noteTransferProgress(progress: { progressKey: string; fraction: number }): void;
  restore(accountSlot: string | null): Promise<void>;
  /** Shows and delivers what another window has stored since. */
  takeUp(): Promise<void>;
  /** The way to the Bots may be open again. */
  resume(): void;
  reset(): void;
  dispose(): void;
}

const noTransfers: ReadonlyMap<string, number> = new Map();

/**
 * The user's prompts on their way into the transcript. A send is stored, goes out in its Bot's order, is accepted, and
 * leaves when the transcript shows it. A refusal makes it a failed row or gives it back; attempts without an answer
 * make it undelivered, and go on.
 *
 * None is lost: at every moment its text is stored as a draft or as a record, under its own account, or another window
 * has it. None is doubled: once it may have arrived, the box is asked before anything else happens to it, and it keeps
 * its nonce. One that was cancelled goes out no more: it is back in its composer once the box says that it lacks it.
 */
export function createSendJournal({
  registry,
  ...options
}: SendJournalOptions & { registry: SliceRegistry }): SendJournal {
  const storage = createJournalStorage(registry);
  const leftPrompts = openQuickChatDrafts(registry);
  const moves = createTaskQueue();
  const refusals = createCell<readonly SendRefusal[]>([], { name: 'send-refusals' });
  const transfers = createCell(noTransfers, { name: 'send-transfers' });
  let current: { journal: AccountJournal; lifetime: AbortController } | null = null;
  let isConnected = false;

  const noteProgress = (nonce: string, fraction: number | null) => {
    const next = new Map(transfers.get());
    if (fraction === null) next.delete(nonce);
    else next.set(nonce, fraction);
    transfers.set(next.size === 0 ? noTransfers : next);
  };
  const removals = new Map<string, Promise<unknown>>();
  const resume = () => current?.journal.resume();
  const reset = () => {
    current?.lifetime.abort();
    current = null;
    refusals.set([]);
    transfers.set(noTransfers);
  };
  const stopHearingEchoes = options.transcript.onEchoed(({ nonce }) => current?.journal.noteEchoed(nonce));
  const windows = shareSendNews(({ accountSlot, nonce, what, record }) => {
    if (current?.journal.accountSlot !== accountSlot) return;
    const { journal } = current;
    if (what === 'withdrawn') journal.noteWithdrawnElsewhere(nonce);
    else if (what === 'wanted') journal.noteWanted(nonce);
    else if (what === 'unwanted') reportOutcome('send-journal', journal.noteUnwanted(nonce));
    else if (what === 'begun') journal.noteBegunElsewhere(nonce, record);
    else if (what === 'ended') journal.noteEndedElsewhere(nonce);
    else reportOutcome('send-journal', journal.noteStoredElsewhere(nonce));
  });
  const transport = options.source.subscribeTransportState((state) => {
    isConnected = state === 'connected';
    if (isConnected) resume();
  });

  return {
    async sendPrompt(args) {
      const { prompt, attachments = [], expectedAccountSlot = current?.journal.accountSlot } = args;
      if (!current || expectedAccountSlot !== current.journal.accountSlot)
        throw clientRefusal(failureCodes.accountChanged, 'The account that wrote this isn’t signed in.');
      if (!hasContent({ prompt, attachments }))
        throw clientRefusal(failureCodes.emptyInput, 'There is nothing to send.');
      await current.journal.sendPrompt(args);
    },
    holdWhile(agentId, removal) {
      const ended = Promise.allSettled([removals.get(agentId), removal]).then(() => {
        if (removals.get(agentId) === ended) removals.delete(agentId);
      });
      removals.set(agentId, ended);
    },
    resendFailed: async (args) => current?.journal.resendFailed(args),
    deleteFailed: async (nonce) => current?.journal.deleteFailed(nonce),
    cancelQueued: async (nonce) => current?.journal.cancelQueued(nonce),
    refusals,
    dismissRefusals: (chatKey) =>
      refusals.update((all) => all.filter((refusal) => refusal.chatKey !== chatKey)),
    transferProgress: transfers,
    noteTransferProgress({ progressKey, fraction }) {
      if (transfers.get().has(progressKey)) noteProgress(progressKey, fraction);
    },
    async restore(accountSlot) {
      reset();
      if (accountSlot === null) return;
      const lifetime = new AbortController();
      const tellWindows = (what: SendNews['what'], nonce: string, record?: SendRecord) =>
        windows.tell({ accountSlot, nonce, what, record });
      const onRefused = (refusal: SendRefusal) => refusals.update((all) => [...all, refusal]);
      const journal = createAccountJournal(
        {
          ...options,
          accountSlot,
          sends: new Map(),
          lifetime: lifetime.signal,
          storage: {
            ...storage,
            async write(slot, record) {
              await storage.write(slot, record);
              tellWindows('stored', record.nonce);
            },
          },
          leftPrompts,
          holds: createSendHolds(accountSlot),
          moves,
          removalFrom: (agentId) => removals.get(agentId),
          onRefused,
          tellWindows,
          noteProgress,
        },
        () => isConnected,
      );
      current = { journal, lifetime };
      await journal.restore();
    },
    async takeUp() {
      await current?.journal.restore();
      resume();
    },
    resume,
    reset,
    dispose() {
      stopHearingEchoes();
      transport.dispose();
      windows.dispose();
      reset();
    },
  };
}
