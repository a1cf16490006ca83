import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';

/** The part of a worker that a job uses. */
export interface JobPort<Reply> {
  postMessage(request: unknown): void;
  addEventListener(type: 'message', listener: (event: { data: Reply }) => void): void;
  addEventListener(type: 'error', listener: () => void): void;
  terminate(): void;
}

export interface WorkerJob<State> {
  state: CellView<State>;
  /** Works until the answer is called. */
  arm(): () => void;
}

export interface WorkerJobOptions<State, Reply> {
  startWorker(): JobPort<Reply>;
  request: unknown;
  initial: State;
  failed: State;
  take(state: State, reply: Reply): State;
  /** After this state the worker has no more to say. */
  isLast(state: State): boolean;
}

/** A file of others can keep its reader busy for good, or fill its memory: so it has a worker of its own, and a time. */
const deadline = createDelayPolicy({ name: 'file-reader', delayMs: 40_000 });

export function createWorkerJob<State, Reply>(options: WorkerJobOptions<State, Reply>): WorkerJob<State> {
  const { startWorker, request, initial, failed, take, isLast } = options;
  const state = createCell(initial, { name: 'file-reader' });
  let holds = 0;
  let stop: (() => void) | null = null;

  function start() {
    let worker: JobPort<Reply> | null = startWorker();
    const timer = deadline.arm(() => settle(failed));
    stop = () => {
      timer.dispose();
      worker?.terminate();
      worker = null;
      stop = null;
    };
    const settle = (next: State) => {
      if (!worker) return;
      if (next === failed || isLast(next)) stop?.();
      state.set(next);
    };
    worker.addEventListener('message', ({ data }) => settle(take(state.get(), data)));
    worker.addEventListener('error', () => settle(failed));
    worker.postMessage(request);
  }

  return {
    state,
    arm() {
      if (holds++ === 0 && state.get() === initial) start();
      return () => {
        if (--holds > 0 || !stop) return;
        stop();
        state.set(initial);
      };
    },
  };
}
