import { randomUUID } from 'node:crypto';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { Clock } from '../../foundation/clock.ts';
import { fileKindOf } from '../../foundation/model/files/fileKinds.ts';
import type { TurnOutcome } from '../../contracts/host/backendWire.ts';
import { textOf } from '../serving/loopback.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { atRest, type Bot } from '../world/bot.ts';
import type { BotMessage } from '../world/bots.ts';
import type { Entry } from '../world/transcript.ts';
import { addFailureTray } from '../world/trays.ts';
import {
  cardsOfTurns,
  createTurn,
  type OpenQuestions,
  type Prompt,
  type Script,
  ScriptedFailure,
  type Turn,
} from './turn.ts';

/** The turns of one account's Bots. A main chat and each thread have one at a time; further prompts wait. */
export interface Turns {
  take(prompt: Prompt): void;
  /**
   * Ends the turns of the session and its threads, or all of the Bot's when no session is given. False when none was
   * running.
   */
  interrupt(agentId: string, sessionId?: string): boolean;
  /** Lets the turn that waits for this card go on. False when none does. */
  answer(entryId: string, value: string): boolean;
  /** Whether this card belongs to a turn that the end of an earlier cloud may have cut off. */
  askedBeforeStart(entryId: string): boolean;
  /** For a Bot that is about to go: ends its running turns, and those that wait. */
  endAllOf(agentId: string): void;
  interruptAll(): Promise<void>;
}

interface Thread {
  agentId: string;
  sessionId: string;
  /** Absent for the main chat. */
  taskId: string | undefined;
  waiting: Prompt[];
  /** Fulfilled when no turn runs or waits. */
  idle: Promise<void>;
  running?: { questions: OpenQuestions; interruption: AbortController };
}

export function createTurns(deps: {
  account: CloudAccount;
  scriptFor: (prompt: string) => Script;
  clock: Clock;
}): Turns {
  const { account, scriptFor, clock } = deps;
  const threads = new Map<string, Thread>();
  const askedBefore = new Set(cardsOfTurns(account));
  const threadOf = ({ agentId, sessionId, taskId }: Prompt) => {
    const key = JSON.stringify([agentId, sessionId, taskId]);
    const thread = threads.get(key) ?? { agentId, sessionId, taskId, waiting: [], idle: Promise.resolve() };
    threads.set(key, thread);
    return thread;
  };

  /** A Bot has one state, however many turns it has. It shows the newest of their questions. */
  const stateOfTurnsOf = (agentId: string) => {
    const own = [...threads.values()].filter((thread) => thread.agentId === agentId);
    const working = own.filter(({ running }) => running?.questions.size === 0);
    const asked = own
      .flatMap(({ running }) => [...(running?.questions.values() ?? [])].map(({ awaited }) => awaited))
      .sort((one, other) => one.sinceMs - other.sinceMs);
    return {
      isRunning: working.length > 0,
      isComposing: working.length > 0,
      workingTaskIds: working.flatMap(({ taskId }) => taskId ?? []),
      awaited: asked.at(-1) ?? null,
    } satisfies Partial<Bot>;
  };

  const runNext = async (thread: Thread): Promise<void> => {
    const next = thread.waiting.shift();
    const asked = account.bots.find(thread.agentId);
    if (!next || !asked) return;
    const { speaker, text } = addressed(account, asked, next.text);
    const prompt = { ...next, text };
    const questions: OpenQuestions = new Map();
    const interruption = new AbortController();
    thread.running = { questions, interruption };
    const stateOfTurns = () => stateOfTurnsOf(prompt.agentId);
    const turn = createTurn({
      prompt,
      speaker,
      account,
      questions,
      // If another prompt waits already, the user has passed the card over.
      onAsked: () => thread.waiting.length > 0 && passOver(thread),
      stateOfTurns,
      signal: interruption.signal,
      clock,
    });
    const turnId = randomUUID();
    const { taskId } = prompt;
    const isInThread = taskId !== undefined;
    account.bots.change(prompt.agentId, {
      ...stateOfTurns(),
      speakingMemberId: speaker === asked ? null : speaker.id,
      newestEntryId: prompt.entry.id,
    });

    let outcome: TurnOutcome = 'completed';
    try {
      await scriptFor(prompt.text)(turn);
    } catch (error) {
      outcome = interruption.signal.aborted ? 'interrupted' : 'failed';
      if (outcome === 'failed') tellFailure(prompt, turnId, error);
    }
    delete thread.running;
    const newest = turn.transcript.record.rows.at(-1);
    const settled = {
      newestEntryId: newest?.entry.id ?? null,
      ...atRest,
      ...stateOfTurns(),
      lastSettlement: { turnId, outcome, settledAtMs: clock.now(), clientNonce: prompt.clientNonce },
    };
    // Notifications expect one change to tell of both the end and the message.
    const isNoted = newest?.entry.id === account.bots.find(prompt.agentId)?.lastMessageId;
    const unnoted = newest && !isNoted ? newest.entry : undefined;
    const message =
      (unnoted && filesMessageOf(unnoted, turn)) ?? turn.lastMessage() ?? (unnoted && cardMessageOf(unnoted));
    if (!message) account.bots.change(prompt.agentId, settled);
    else if (isInThread) account.bots.noteThreadMessage(prompt.agentId, taskId, message, settled);
    else account.bots.noteMessage(prompt.agentId, message, settled);
    if (isInThread)
      account.changes.tell({ kind: 'work', agentId: prompt.agentId, channel: 'agent-tasks-changed' });
    return runNext(thread);
  };
  const passOver = ({ agentId, sessionId, running }: Thread) => {
    for (const [entryId, { question, answer }] of running?.questions ?? []) {
      if (question.skipped) account.transcript(agentId, sessionId).update(entryId, question.skipped);
      answer(undefined);
    }
  };
  const tellFailure = (prompt: Prompt, turnId: string, error: unknown) => {
    const { agentId, sessionId, entry } = prompt;
    const isScripted = error instanceof ScriptedFailure;
    if (!isScripted) console.error('A scripted turn broke:', error);
    const failure = {
      agentId,
      sessionId,
      turnId,
      code: isScripted ? error.code : 'internal',
      summary: isScripted ? error.message : 'The scripted Bot broke.',
      promptSeq: entry.seq,
    };
    if (account.bots.find(agentId)?.runsOn === 'box') addFailureTray(account, failure, clock.now());
    account.changes.tell({ kind: 'turn-failed', failure });
  };

  return {
    take(prompt) {
      const thread = threadOf(prompt);
      thread.waiting.push(prompt);
      if (!thread.running) {
        thread.idle = runNext(thread);
        return;
      }
      passOver(thread);
    },
    interrupt(agentId, sessionId) {
      const running = [...threads.values()].flatMap((thread) =>
        thread.agentId === agentId && thread.sessionId === (sessionId ?? thread.sessionId)
          ? (thread.running ?? [])
          : [],
      );
      for (const { interruption } of running) interruption.abort();
      return running.length > 0;
    },
    answer(entryId, value) {
      const asked = [...threads.values()].flatMap(({ running }) => running?.questions.get(entryId) ?? []);
      for (const question of asked) question.answer(value);
      return asked.length > 0;
    },
    askedBeforeStart: (entryId) => askedBefore.has(entryId),
    endAllOf(agentId) {
      for (const thread of threads.values()) if (thread.agentId === agentId) end(thread);
    },
    async interruptAll() {
      for (const thread of threads.values()) {
        const awaited = account.bots.find(thread.agentId)?.awaited;
        end(thread);
        await thread.idle;
        // Its card can still be answered after the next start.
        if (awaited) account.bots.change(thread.agentId, { awaited });
      }
    },
  };
}

function end(thread: Thread): void {
  thread.waiting = [];
  thread.running?.interruption.abort();
}

/** In a group chat, the member that the prompt mentions at its start answers, or else the first one. */
function addressed({ bots }: CloudAccount, asked: Bot, text: string): { speaker: Bot; text: string } {
  const members = (asked.memberIds ?? []).flatMap((id) => bots.find(id) ?? []);
  const named = members.find(({ name }) => text.startsWith(`@${name} `));
  if (!named) return { speaker: members[0] ?? asked, text };
  return { speaker: named, text: text.slice(`@${named.name} `.length) };
}

/** A script that only puts a card into the chat has answered too, and the sidebar says so. */
function cardMessageOf({ id: entryId, kind, message }: Entry): BotMessage | undefined {
  if (kind !== 'send-message' || !isUnknownRecord(message)) return undefined;
  return { entryId, text: typeof message.content === 'string' ? message.content : 'Sent a card' };
}

/** Each file is a message of its own, and the last one stands for all that were sent together. */
function filesMessageOf({ id: entryId, message, batchId }: Entry, turn: Turn): BotMessage | undefined {
  if (!isUnknownRecord(message) || message.type !== 'attachment') return undefined;
  const sent = turn.transcript.record.rows.flatMap(({ entry }) =>
    entry.batchId === batchId && isUnknownRecord(entry.message) ? [entry.message] : [],
  );
  const kinds = sent.map(({ file_name, url }) => {
    const kind = fileKindOf(textOf(file_name) || textOf(url));
    return kind === 'unknown' ? 'file' : kind;
  });
  const files = [...new Set(kinds)].map((kind) => ({
    kind,
    count: kinds.filter((one) => one === kind).length,
  }));
  const noun = files.length === 1 && files[0]?.kind === 'image' ? 'image' : 'file';
  return { entryId, text: `Sent ${sent.length} ${noun}${sent.length === 1 ? '' : 's'}`, files };
}
