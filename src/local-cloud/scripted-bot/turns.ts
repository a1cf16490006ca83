import { randomUUID } from 'node:crypto';
import type { Clock } from '../../foundation/clock.ts';
import type { TurnOutcome } from '../../contracts/host/backendWire.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { createTurn, type OpenQuestions, type Prompt, type Script, ScriptedFailure } from './turn.ts';

/** The turns of one account's Bots. A thread has one at a time; further prompts wait. */
export interface Turns {
  take(prompt: Prompt): void;
  /** False when none was running. */
  interrupt(agentId: string, sessionId: string): boolean;
  /** Lets the turn go on that waits for this card. */
  answer(entryId: string, value: string): void;
  interruptAll(): Promise<void>;
}

interface Thread {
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
  const threadOf = (agentId: string, sessionId: string) => {
    const key = JSON.stringify([agentId, sessionId]);
    const thread = threads.get(key) ?? { waiting: [], idle: Promise.resolve() };
    threads.set(key, thread);
    return thread;
  };

  const runNext = async (thread: Thread): Promise<void> => {
    const prompt = thread.waiting.shift();
    if (!prompt) return;
    const questions: OpenQuestions = new Map();
    const interruption = new AbortController();
    thread.running = { questions, interruption };
    const turn = createTurn({ prompt, account, questions, signal: interruption.signal, clock });
    const turnId = randomUUID();
    account.bots.change(prompt.agentId, {
      isRunning: true,
      isComposing: true,
      newestEntryId: prompt.entry.id,
    });

    let outcome: TurnOutcome = 'completed';
    try {
      await scriptFor(prompt.text)(turn);
    } catch (error) {
      outcome = interruption.signal.aborted ? 'interrupted' : 'failed';
      if (outcome === 'failed') tellFailure(prompt, turnId, error);
    }
    const newest = account.transcript(prompt.agentId, prompt.sessionId).record.rows.at(-1);
    const settled = {
      newestEntryId: newest?.entry.id ?? null,
      isRunning: false,
      isComposing: false,
      awaited: null,
      lastSettlement: { turnId, outcome, settledAtMs: clock.now(), clientNonce: prompt.clientNonce },
    };
    // One change tells of the end and of the message, as those expect who raise notifications.
    const message = turn.lastMessage();
    if (message) account.bots.noteMessage(prompt.agentId, message, settled);
    else account.bots.change(prompt.agentId, settled);
    delete thread.running;
    return runNext(thread);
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
    account.changes.tell({ kind: 'turn-failed', failure });
  };

  return {
    take(prompt) {
      const thread = threadOf(prompt.agentId, prompt.sessionId);
      thread.waiting.push(prompt);
      if (!thread.running) {
        thread.idle = runNext(thread);
        return;
      }
      for (const [entryId, { question, answer }] of thread.running.questions) {
        const { skipped } = question;
        if (skipped) account.transcript(prompt.agentId, prompt.sessionId).update(entryId, skipped);
        answer(undefined);
      }
    },
    interrupt(agentId, sessionId) {
      const { running } = threadOf(agentId, sessionId);
      running?.interruption.abort();
      return running !== undefined;
    },
    answer(entryId, value) {
      for (const { running } of threads.values()) running?.questions.get(entryId)?.answer(value);
    },
    async interruptAll() {
      for (const thread of threads.values()) {
        thread.waiting = [];
        thread.running?.interruption.abort();
        await thread.idle;
      }
    },
  };
}
