import type { Clock } from '../../foundation/clock.ts';
import { onAbort } from '../../foundation/timing/abort.ts';
import type { AgentActivity } from '../../contracts/coordinator/serverAgentState.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { type Author, authorOf, type AwaitedAction, type Bot } from '../world/bot.ts';
import type { BotMessage } from '../world/bots.ts';
import type { FilePlace } from '../world/files.ts';
import { type Entry, partOf, type Transcript } from '../world/transcript.ts';

export interface Prompt {
  agentId: string;
  sessionId: string;
  /** The thread in which it was written. */
  taskId?: string | undefined;
  /** The computer on which it was written. */
  machineId?: string | undefined;
  text: string;
  clientNonce: string;
  /** The first entry that shows it. */
  entry: Entry;
}

export interface Question {
  /** The message of the card. */
  message: Record<string, unknown>;
  /** Further fields of its entry. */
  entry?: Record<string, unknown>;
  /** What the Bot is said to wait for. */
  reason: string;
  handoff?: NonNullable<AwaitedAction['handoff']>;
  /** Settles the card when the user writes something else instead; otherwise it stays open. */
  skipped?: Record<string, unknown>;
  /** Then the Bot goes on without an answer. */
  waitMs?: number;
}

/** What a script can do during its turn. */
export interface Turn {
  readonly prompt: Prompt;
  readonly account: CloudAccount;
  /** What follows the first word of the prompt. */
  readonly rest: string;
  /** Aborts when the turn is interrupted. */
  readonly signal: AbortSignal;
  readonly transcript: Transcript;
  /** The Bot that was asked; in a group chat, the member that answers. */
  readonly speaker: Author;
  /** Keeps a file of the speaker's, and gives the path by which a message names it. */
  putFile(file: { name: string; bytes: Uint8Array; place?: FilePlace }): string;
  /** The user's other Bots. */
  others(): Author[];
  /** Says in the roster what the Bot is busy with. */
  doing(activity: AgentActivity | null): void;
  /** The newest message of the Bot itself. */
  ownLast(): Entry | undefined;
  /** Writes a message piece by piece. `entry` holds further fields of it. */
  say(
    text: string,
    how?: { pieces?: number; pieceMs?: number; entry?: Record<string, unknown> },
  ): Promise<void>;
  /** Shows a card and waits for the answer. Undefined when the user writes something else instead. */
  ask(question: Question): Promise<string | undefined>;
  wait(ms: number): Promise<void>;
  now(): number;
}

export type Script = (turn: Turn) => void | Promise<void>;

/** Ends a turn the way a backend's own failure would. */
export class ScriptedFailure extends Error {
  readonly code: string;
  constructor(code: string, summary: string) {
    super(summary);
    this.code = code;
  }
}

/** Cards that wait for an answer, by their entries. */
export type OpenQuestions = Map<
  string,
  { question: Question; awaited: AwaitedAction; answer: (value: string | undefined) => void }
>;

export interface RunningTurn extends Turn {
  /** The last message, which the roster hears of when the turn ends. */
  lastMessage(): BotMessage | undefined;
}

/** The cards that turns have waited for, including those from before a restart of the cloud. */
export const cardsOfTurns = (account: CloudAccount) => account.keep<string[]>('cards of turns', () => []);

const PIECE_MS = 30;

export function createTurn(deps: {
  prompt: Prompt;
  speaker: Bot;
  account: CloudAccount;
  questions: OpenQuestions;
  /** Called for each card that waits for an answer. */
  onAsked(): void;
  /** The Bot's state, as it follows from all of its turns, including this one. */
  stateOfTurns(): Partial<Bot>;
  signal: AbortSignal;
  clock: Clock;
}): RunningTurn {
  const { prompt, account, questions, onAsked, stateOfTurns, signal, clock } = deps;
  const transcript = partOf(account.transcript(prompt.agentId, prompt.sessionId), prompt.taskId);
  const speaker = authorOf(deps.speaker);
  const signed = {
    requestId: prompt.clientNonce,
    ...(speaker.id !== prompt.agentId && { author: speaker }),
  };
  let lastMessage: BotMessage | undefined;

  const wait = (ms: number) =>
    new Promise<void>((resolve, reject) => {
      const timer = clock.schedule(ms, () => {
        interruption.dispose();
        resolve();
      });
      const interruption = onAbort(signal, () => {
        timer.dispose();
        reject(signal.reason);
      });
    });

  return {
    prompt,
    account,
    rest: prompt.text.trim().replace(/^\S+\s*/, ''),
    signal,
    transcript,
    speaker,
    putFile: (file) => account.files.put({ ...file, agentId: prompt.agentId }),
    others: () =>
      account.bots
        .all()
        .filter((bot) => bot.id !== speaker.id && !bot.memberIds)
        .map(authorOf),
    doing: (activity) => account.bots.change(prompt.agentId, { activity, isComposing: activity === null }),
    ownLast: () => transcript.record.rows.findLast(({ entry }) => entry.kind === 'send-message')?.entry,
    wait,
    now: () => clock.now(),
    lastMessage: () => lastMessage,
    async say(text, { pieces = 60, pieceMs = PIECE_MS, entry: fields } = {}) {
      const message = (content: string) => ({ message: { type: 'text', content } });
      const entry = transcript.append({
        kind: 'send-message',
        streaming: true,
        ...signed,
        ...fields,
        ...message(''),
      });
      let written = '';
      try {
        for (const piece of cutAtWords(text, pieces)) {
          await wait(pieceMs);
          written += piece;
          transcript.update(entry.id, message(written));
        }
      } finally {
        if (written === '') transcript.remove(entry.id);
        else {
          transcript.update(entry.id, { ...message(written), streaming: false });
          lastMessage = { entryId: entry.id, text: written, ...signed };
        }
      }
    },
    async ask(question) {
      const { id } = transcript.append({
        kind: 'send-message',
        streaming: false,
        ...signed,
        ...question.entry,
        message: question.message,
      });
      cardsOfTurns(account).push(id);
      const answered = Promise.withResolvers<string | undefined>();
      const awaited = {
        entryId: id,
        reason: question.reason,
        sinceMs: clock.now(),
        ...(prompt.taskId && { taskId: prompt.taskId }),
        ...(question.handoff && { handoff: question.handoff }),
      };
      questions.set(id, { question, awaited, answer: answered.resolve });
      const interruption = onAbort(signal, () => answered.reject(signal.reason));
      const runOut = () => {
        transcript.update(id, question.skipped ?? {});
        answered.resolve(undefined);
      };
      const patience = question.waitMs === undefined ? null : clock.schedule(question.waitMs, runOut);
      const { agentId, taskId } = prompt;
      const message = { entryId: id, text: question.reason, ...signed };
      const state = { ...stateOfTurns(), isRunning: true, awaited };
      if (taskId) account.bots.noteThreadMessage(agentId, taskId, message, state);
      else account.bots.noteMessage(agentId, message, state);
      onAsked();
      try {
        return await answered.promise;
      } finally {
        interruption.dispose();
        patience?.dispose();
        questions.delete(id);
        if (questions.size === 0) account.bots.change(prompt.agentId, stateOfTurns());
      }
    },
  };
}

/** Cuts between words, into at most `most` pieces of nearly the same length. */
function cutAtWords(text: string, most: number): string[] {
  const words = text.match(/\s*\S+(\s+$)?/g) ?? [];
  const count = Math.min(most, words.length);
  const startOf = (piece: number) => Math.round((piece * words.length) / count);
  return Array.from({ length: count }, (_, piece) =>
    words.slice(startOf(piece), startOf(piece + 1)).join(''),
  );
}
