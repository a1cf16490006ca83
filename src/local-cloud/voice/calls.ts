import { randomUUID } from 'node:crypto';
import type { Clock, Handle } from '../../foundation/clock.ts';
import { markdownToPlainText } from '../../foundation/plain-text/plainText.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { VoiceCallRecord } from '../../foundation/voice-call/callRecord.ts';
import {
  type RelayRefusal,
  type SpeakingRefusal,
  VoiceCallSpokenText,
} from '../../foundation/voice-call/callAddress.ts';
import type { NudgeKind } from '../../foundation/voice-call/itemSeeding.ts';
import { watchVoiceCallWorkers } from '../../foundation/voice-call/workerWatch.ts';
import type { Conversations } from '../conversations/conversations.ts';
import { textOf } from '../serving/loopback.ts';
import { subagentsOf } from '../tasks/subagents.ts';
import type { CloudAccount } from '../world/accounts.ts';

interface KeptCall {
  callId: string;
  agentId: string;
  sessionId: string;
  isOver: boolean;
  /** The turn for which the end of the call woke the Bot. */
  wokenAs?: string;
  record?: VoiceCallRecord;
}

interface Presence {
  agentId: string;
  sessionId?: string | undefined;
  callId: string;
  isLive: boolean;
  closingLine?: string | undefined;
}

const LONGEST_ANSWER = 280;

/** A short answer, as somebody would give it on the phone. The whole one is in the chat. */
function spokenAnswerOf(markdown: string): string {
  const text = markdownToPlainText(markdown, LONGEST_ANSWER).text.trim();
  if (text === '') return 'That’s done. You’ll find it in the chat.';
  return markdown.length > LONGEST_ANSWER ? `${text} The rest is in the chat.` : text;
}

const entryIdOf = (callId: string) => `voice-call:${callId}`;

/** What the Bots' side knows of spoken calls: their records, what they were asked to do, and whom to tell of it. */
export function createVoiceCalls({ conversations, clock }: { conversations: Conversations; clock: Clock }) {
  const watches = new Map<string, Handle>();
  /** How many tasks of each call are still open. This isn't saved, since a turn ends with this process. */
  const openTasks = new Map<string, number>();
  const countTask = (callId: string, by: 1 | -1) => openTasks.set(callId, (openTasks.get(callId) ?? 0) + by);
  const callsOf = (account: CloudAccount) => account.keep<KeptCall[]>('voice calls', () => []);
  const find = (account: CloudAccount, callId: string) =>
    callsOf(account).find((call) => call.callId === callId);
  const callFor = (
    account: CloudAccount,
    of: { agentId: string; callId: string; sessionId?: string | undefined },
  ) => {
    const known = find(account, of.callId);
    if (known) return known;
    const { callId, agentId, sessionId = '' } = of;
    const call: KeptCall = { callId, agentId, sessionId, isOver: false };
    callsOf(account).push(call);
    return call;
  };

  /** Says something on the call, unless nobody would hear it. */
  const tell = (
    account: CloudAccount,
    callId: string,
    kind: NudgeKind,
    text: string,
  ): SpeakingRefusal | null => {
    const call = find(account, callId);
    const update = VoiceCallSpokenText.spokenText(text);
    const refusal = VoiceCallSpokenText.refusal(call?.isOver === false, update);
    if (call && update !== null && refusal === null)
      account.changes.tell({ kind: 'call-news', news: { agentId: call.agentId, callId, kind, update } });
    return refusal;
  };

  const watchWork = (account: CloudAccount, { agentId, callId }: KeptCall): Handle =>
    watchVoiceCallWorkers<string>({
      workers: () =>
        subagentsOf(account, agentId, clock.now())
          .running()
          .map(({ subagentId }) => ({ agentId: subagentId })),
      watchWorker(workerId, _, onNote) {
        const worker = subagentsOf(account, agentId, clock.now())
          .running()
          .find(({ subagentId }) => subagentId === workerId);
        onNote(`A helper has begun: ${worker?.title ?? ''}`);
        return { dispose: () => onNote(`A helper is done: ${worker?.title ?? ''}`) };
      },
      onItems() {},
      onNote: (note) => tell(account, callId, 'overheard', note),
      subscribeWorkers: (listener) =>
        account.changes.add((change) => {
          if (change.kind === 'work' && change.channel === 'subagents') listener();
        }),
    });

  const end = (account: CloudAccount, call: KeptCall) => {
    call.isOver = true;
    const key = `${account.identity.authId}/${call.callId}`;
    watches.get(key)?.dispose();
    watches.delete(key);
  };

  /** Tells the caller the Bot's answer once its turn is over. The chat has the answer as well. */
  const followTask = (
    account: CloudAccount,
    call: KeptCall,
    task: { clientNonce: string; afterSeq: number },
  ) => {
    const stop = account.changes.add((change) => {
      if (change.kind !== 'bot' || change.bot.id !== call.agentId) return;
      const { lastSettlement } = change.bot;
      if (lastSettlement?.clientNonce !== task.clientNonce) return;
      stop();
      countTask(call.callId, -1);
      if (lastSettlement.outcome === 'failed')
        return void tell(account, call.callId, 'outcome', 'That didn’t work. The reason is in the chat.');
      const said = account.transcript(call.agentId, call.sessionId).record.rows.flatMap(({ entry }) => {
        const isAnswer = entry.seq > task.afterSeq && entry.kind === 'send-message';
        return isAnswer && isUnknownRecord(entry.message) ? [textOf(entry.message.content)] : [];
      });
      tell(account, call.callId, 'outcome', spokenAnswerOf(said.join('\n\n')));
    });
  };

  return {
    tell,
    newest: (account: CloudAccount, agentId: string) =>
      callsOf(account).findLast((call) => call.agentId === agentId),

    handTask(
      account: CloudAccount,
      of: { agentId: string; callId: string; request: string },
    ): RelayRefusal | null {
      const text = of.request.trim();
      if (text === '') return 'empty-request';
      if (!account.bots.find(of.agentId)) return 'agent-unavailable';
      const call = callFor(account, of);
      const clientNonce = randomUUID();
      const entry = account
        .transcript(call.agentId, call.sessionId)
        .append({ kind: 'tool-call', name: 'send_task', status: 'done', summary: text });
      countTask(call.callId, 1);
      followTask(account, call, { clientNonce, afterSeq: entry.seq });
      const { agentId, sessionId } = call;
      conversations.of(account).turns.take({ agentId, sessionId, clientNonce, text, entry });
      return null;
    },

    setPresence(account: CloudAccount, of: Presence): void {
      const call = callFor(account, of);
      if (of.isLive) {
        const key = `${account.identity.authId}/${call.callId}`;
        if (!call.isOver && !watches.has(key)) watches.set(key, watchWork(account, call));
        return;
      }
      end(account, call);
      if (of.closingLine === undefined || call.wokenAs !== undefined) return;
      call.wokenAs = randomUUID();
      if (!openTasks.get(call.callId)) return;
      const content = 'I’m still busy with what you asked for on the call. The answer will be here.';
      const { id } = account
        .transcript(call.agentId, call.sessionId)
        .append({ kind: 'send-message', streaming: false, message: { type: 'text', content } });
      account.bots.noteMessage(call.agentId, { entryId: id, text: content });
    },

    /** Puts the record of a call that has ended into the chat, once. */
    record(account: CloudAccount, record: VoiceCallRecord): void {
      account.bots.require(record.agentId);
      const call = callFor(account, record);
      Object.assign(call, { record, sessionId: record.sessionId });
      const { callId, agentId, sessionId, startedAtMs, endedAtMs, ending } = record;
      if (endedAtMs === undefined) return;
      end(account, call);
      const transcript = account.transcript(agentId, sessionId);
      const shown = { call: { callId, ending, durationMs: Math.max(0, endedAtMs - startedAtMs) } };
      if (transcript.find(entryIdOf(callId))) transcript.update(entryIdOf(callId), shown);
      else transcript.append({ kind: 'voice-call', id: entryIdOf(callId), ...shown });
    },

    /** The record is settled once the Bot was woken and has done what it was asked for. */
    read(account: CloudAccount, callId: string): VoiceCallRecord | null {
      const { record, wokenAs } = find(account, callId) ?? {};
      if (!record) return null;
      const isSettled = wokenAs !== undefined && !openTasks.get(callId) && record.endedAtMs !== undefined;
      return {
        ...record,
        ...(wokenAs !== undefined && { agentRequestId: wokenAs }),
        ...(isSettled && { settledAtMs: record.endedAtMs }),
      };
    },

    /** What was said on the calls with a Bot, for searches. */
    spoken: (account: CloudAccount, agentId: string) =>
      callsOf(account).flatMap(({ record }) => (record?.agentId === agentId ? record.turns : [])),
  };
}

export type VoiceCalls = ReturnType<typeof createVoiceCalls>;
