import { randomUUID } from 'node:crypto';
import type { AgentTaskRow } from '../../foundation/model/bots/agentTaskList.ts';
import { HOUR_MS } from '../../foundation/timing/durations.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import { textOf } from '../serving/loopback.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { previewOf } from '../world/bot.ts';
import { Refused } from '../world/refused.ts';
import { startingItemsOf } from '../world/setup/startingIds.ts';
import { type Entry, partOf } from '../world/transcript.ts';
import { STARTING_THREADS, type StartingThread } from './everydayWork.ts';
import { subagentsOf } from './subagents.ts';

interface Thread {
  id: string;
  name: string;
  isDone: boolean;
  pinnedAtMs: number | null;
  readSeq: number;
  automationId?: string | undefined;
}

const LONGEST_NAME = 60;

const contentOf = (entry: Entry) =>
  textOf(isUnknownRecord(entry.message) ? entry.message.content : entry.content);
const botMessage = (content: string) => ({
  kind: 'send-message',
  streaming: false,
  message: { type: 'text', content },
});

/** A Bot's threads. Each change returns all of them that no routine began. */
export function threadsOf(account: CloudAccount, agentId: string, nowMs: number) {
  const conversation = account.transcript(account.bots.require(agentId).id);
  const transcriptOf = (taskId: string) => partOf(conversation, taskId);

  function begun({ id, name, hoursAgo, state, automationId }: StartingThread): Thread {
    const pinnedAtMs = state === 'pinned' ? nowMs - hoursAgo * HOUR_MS : null;
    const seq = transcriptOf(id).record.rows.at(-1)?.entry.seq ?? 0;
    return {
      id,
      name,
      isDone: state === 'done',
      pinnedAtMs,
      readSeq: state === 'unread' ? 0 : seq,
      automationId,
    };
  }
  // Threads belong to a conversation, so people with whom a Bot is shared get none of its owner's.
  const starting = account.bots.find(agentId)?.owner
    ? []
    : startingItemsOf(account, agentId, STARTING_THREADS);
  const threads = account.keep(`threads of ${agentId}`, () => starting.map(begun));

  function rowOf({ id, name, isDone, pinnedAtMs, readSeq, automationId }: Thread) {
    const entries = transcriptOf(id).record.rows.map(({ entry }) => entry);
    const unread = entries.find(
      ({ kind, seq, streaming }) => kind === 'send-message' && seq > readSeq && !streaming,
    );
    return {
      id,
      name,
      status: isDone ? 'done' : 'open',
      updatedAtMs: BigInt(Math.round(entries.at(-1)?.timestampMs ?? 0)),
      ...(pinnedAtMs !== null && { pinnedAtMs: BigInt(Math.round(pinnedAtMs)) }),
      ...(automationId && { automationId }),
      subagentIds: subagentsOf(account, agentId, nowMs).idsIn(id),
      ...(unread && { unreadEntryId: unread.id, unreadPreview: previewOf(contentOf(unread)) }),
    } satisfies AgentTaskRow;
  }
  const rows = () => threads.map(rowOf).sort((a, b) => Number(b.updatedAtMs - a.updatedAtMs));
  const list = () => rows().filter(({ automationId }) => !automationId);
  const tell = () => account.changes.tell({ kind: 'work', agentId, channel: 'agent-tasks-changed' });
  function change(taskId: string, changesOf: (thread: Thread) => Partial<Thread>) {
    const thread = threads.find(({ id }) => id === taskId);
    if (!thread) throw new Refused('not-found', 'There is no such thread.');
    Object.assign(thread, changesOf(thread));
    tell();
    return list();
  }
  function start(firstMessage: string, { isRead, origin }: { isRead: boolean; origin?: Entry }) {
    const id = randomUUID();
    const first =
      origin?.role === 'user'
        ? withoutAbsent({ kind: 'message', role: 'user', content: firstMessage, author: origin.author })
        : botMessage(firstMessage);
    const { seq, id: entryId } = transcriptOf(id).append(first);
    const name = previewOf(firstMessage).slice(0, LONGEST_NAME);
    threads.push({ id, name, isDone: false, pinnedAtMs: null, readSeq: isRead ? seq : 0 });
    tell();
    return { id, entryId };
  }

  return {
    list,
    listOfRoutines: () => rows().filter(({ automationId }) => automationId),
    start,
    /** Returns a function that begins the thread. */
    startFrom(entryId: string): () => void {
      const entry = conversation.find(entryId);
      if (!entry) throw new Refused('not-found', 'There is no such message.');
      return () => void start(contentOf(entry) || 'New thread', { isRead: true, origin: entry });
    },
    markDone: (taskId: string) => change(taskId, () => ({ isDone: true })),
    markRead: (taskId: string, entryId: string) =>
      change(taskId, ({ readSeq }) => ({
        readSeq: Math.max(readSeq, transcriptOf(taskId).find(entryId)?.seq ?? 0),
      })),
    setPinned: (taskId: string, isPinned: boolean) =>
      change(taskId, ({ pinnedAtMs }) => ({ pinnedAtMs: isPinned ? (pinnedAtMs ?? nowMs) : null })),
  };
}
