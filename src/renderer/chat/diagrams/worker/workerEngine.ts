import type { Clock } from '../../../../foundation/clock.ts';
import { createTaskQueue } from '../../../../foundation/tasks/taskQueue.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../../../foundation/timing/deadline.ts';
import type { DiagramRequest, DiagramResult, Trelk } from '../diagramResult.ts';
import type { WorkerMessage } from './answerRequest.ts';

export type DiagramWorker = Pick<Worker, 'onmessage' | 'onerror' | 'postMessage' | 'terminate'>;

const LONGEST_SOURCE = 50_000;
const TOO_LARGE: DiagramResult = { kind: 'fallback', reason: 'too-large', diagramType: 'other' };

/**
 * A few hundred bytes of source can keep a graph layout busy for minutes, and only a worker can be stopped. A worker
 * gets one diagram at a time. If it fails or overruns, it is ended, and the next diagram gets a new worker.
 */
export function createWorkerEngine(startWorker: () => DiagramWorker, clock: Clock): Trelk {
  const queue = createTaskQueue();
  const deadline = createDeadlinePolicy({ name: 'diagram-layout', timeoutMs: 5_000, clock });
  let worker: DiagramWorker | null = null;

  const ask = (request: DiagramRequest) =>
    new Promise<DiagramResult>((resolve, reject) => {
      worker ??= startWorker();
      worker.onmessage = ({ data }: MessageEvent<WorkerMessage>) =>
        data.kind === 'threw' ? reject(data.error) : resolve(data);
      worker.onerror = (event) => {
        event.preventDefault();
        reject(new Error('The diagram worker failed'));
      };
      worker.postMessage(request);
    });

  async function renderInTime(request: DiagramRequest): Promise<DiagramResult> {
    try {
      return await deadline.run(() => ask(request));
    } catch (error) {
      worker?.terminate();
      worker = null;
      if (error instanceof DeadlineExceededError) return TOO_LARGE;
      throw error;
    }
  }

  return {
    render: async (request) =>
      request.code.length > LONGEST_SOURCE ? TOO_LARGE : queue.run(() => renderInTime(request)),
  };
}
