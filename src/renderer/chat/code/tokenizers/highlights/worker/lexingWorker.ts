import type { Clock } from '../../../../../../foundation/clock.ts';
import { createTaskQueue } from '../../../../../../foundation/tasks/taskQueue.ts';
import { createDeadlinePolicy } from '../../../../../../foundation/timing/deadline.ts';
import { loadGrammars } from '../grammars.ts';
import type { WorkerPort, WorkerReply } from './protocol.ts';

// The worker starts with the first slice and gets one slice at a time, so the deadline is each slice's own. A
// pattern that backtracks without end can't be interrupted: the worker is ended, that slice is refused, and the next
// one starts a new worker. Lexers that had state in the old one answer `lost`.

export type LexOutcome =
  { kind: 'lexed'; lines: NonNullable<WorkerReply> } | { kind: 'refused' } | { kind: 'lost' };

/** A `Lexer` that lives in the worker. */
export interface RemoteLexer {
  lex(slice: string, reachesEnd: boolean): Promise<LexOutcome>;
  close(): void;
}

export interface LexingWorker {
  /** False once a worker has failed to run. */
  isAvailable(): boolean;
  lexerFor(language: string): RemoteLexer;
}

interface Running {
  port: WorkerPort;
  languages: Set<string>;
  answer?: (reply: WorkerReply) => void;
}

export function createLexingWorker(startWorker: () => WorkerPort, clock: Clock): LexingWorker {
  const deadline = createDeadlinePolicy({ name: 'tamb.code-highlight.slice', timeoutMs: 8000, clock });
  const queue = createTaskQueue();
  let running: Running | null = null;
  let isAvailable = true;
  let lastSession = 0;

  function start(): Running {
    // Stays false if the constructor throws.
    isAvailable = false;
    const started: Running = { port: startWorker(), languages: new Set() };
    isAvailable = true;
    started.port.addEventListener('message', ({ data }) => started.answer?.(data));
    started.port.addEventListener('error', () => {
      isAvailable = false;
      started.answer?.(null);
    });
    return started;
  }

  function lexerFor(language: string): RemoteLexer {
    const session = ++lastSession;
    let home: Running | undefined;
    let isClosed = false;

    async function lex(slice: string, reachesEnd: boolean): Promise<LexOutcome> {
      if (isClosed || !isAvailable) return { kind: 'refused' };
      if (home && home !== running) return { kind: 'lost' };
      const worker = (home = running ??= start());
      const grammars = worker.languages.has(language) ? [] : await loadGrammars(language);
      if (isClosed || !isAvailable) return { kind: 'refused' };
      worker.languages.add(language);
      const ask = () =>
        new Promise<WorkerReply>((answer) => {
          worker.answer = answer;
          worker.port.postMessage({ kind: 'lex', session, language, grammars, slice, reachesEnd });
        });
      const lines = await deadline.run(ask).catch(() => {
        worker.port.terminate();
        running = null;
        return null;
      });
      return lines ? { kind: 'lexed', lines } : { kind: 'refused' };
    }

    return {
      lex: (slice, reachesEnd) => queue.run(() => lex(slice, reachesEnd)),
      close() {
        isClosed = true;
        if (home === running) home.port.postMessage({ kind: 'close', session });
      },
    };
  }

  return { isAvailable: () => isAvailable, lexerFor };
}
