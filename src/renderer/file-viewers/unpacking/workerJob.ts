import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';

/** The part of a worker that a job uses. */
export interface JobPort<Reply> {
  postMessage(request: unknown): void;
  addEventListener(type: 'message', listener: (event: { data: Reply }) => void): void;
  addEventListener(type: 'error', listener: () => void): void;
  terminate(): void;
}

export interface WorkerJob<State, Request = never> {
  state: CellView<State>;
  /** Keeps the worker until the returned function is called. */
  arm(): () => void;
  /** Asks the armed worker for something else. */
  ask(request: Request): void;
}

export interface WorkerJobOptions<State, Reply, Request> {
  startWorker(): JobPort<Reply>;
  request: Request;
  initial: State;
  failed: State;
  take(state: State, reply: Reply): State;
  /** Whether everything that was asked for has arrived. */
  isAnswered(state: State): boolean;
  /** Otherwise the worker ends with the first answer. */
  hasMoreRequests?: boolean;
}

/**
 * Somebody else's file can keep its reader busy for good, or fill the memory. So each file gets a worker of its own,
 * and a deadline.
 */
const deadline = createDelayPolicy({ name: 'file-reader', delayMs: 40_000 });

export function createWorkerJob<State, Reply, Request>(
  options: WorkerJobOptions<State, Reply, Request>,
): WorkerJob<State, Request> {
  const { startWorker, request, initial, failed, take, isAnswered, hasMoreRequests = false } = options;
  const state = createCell(initial, { name: 'file-reader' });
  let holds = 0;
  let running: { ask(request: Request): void; stop(): void } | null = null;

  function start() {
    const worker = startWorker();
    let timer = deadline.arm(() => settle(failed));
    const run = {
      ask(next: Request) {
        timer.dispose();
        timer = deadline.arm(() => settle(failed));
        worker.postMessage(next);
      },
      stop() {
        timer.dispose();
        worker.terminate();
        running = null;
      },
    };
    const settle = (next: State) => {
      if (running !== run) return;
      if (next === failed || (isAnswered(next) && !hasMoreRequests)) run.stop();
      else if (isAnswered(next)) timer.dispose();
      state.set(next);
    };
    worker.addEventListener('message', ({ data }) => settle(take(state.get(), data)));
    worker.addEventListener('error', () => settle(failed));
    running = run;
    worker.postMessage(request);
  }

  return {
    state,
    arm() {
      if (holds++ === 0 && state.get() === initial) start();
      return () => {
        if (--holds > 0 || !running) return;
        running.stop();
        state.set(initial);
      };
    },
    ask: (next) => running?.ask(next),
  };
}
