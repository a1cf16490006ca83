import { Worker } from 'node:worker_threads';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import type { MessagesTimings } from '../executor/executorResponse.ts';
import { MessageNotSentError, type MessagesAccess, type MessagesOp } from '../executor/messagesOps.ts';
import { type WorkerRequest, workerReply } from './workerProtocol.ts';

const OP_LIFETIME_MS = MINUTE_MS;

interface PendingCall extends PromiseWithResolvers<unknown> {
  timings: MessagesTimings;
}

/** Runs Messages ops in a thread of their own, since SQLite blocks the one that it runs in. */
export class MessagesWorkerPool implements MessagesAccess {
  /** A pool is made only where the macOS helper is. */
  readonly available = true;
  readonly #scriptPath: string;
  readonly #getInstallDir: () => string;
  readonly #pending = new Map<number, PendingCall>();
  #worker: Worker | undefined;
  #lastId = 0;

  constructor(scriptPath: string, getInstallDir: () => string) {
    this.#scriptPath = scriptPath;
    this.#getInstallDir = getInstallDir;
  }

  async run(
    op: MessagesOp,
    maxFileBytes: number,
    timings: MessagesTimings,
    { draftCard }: { draftCard?: true } = {},
  ): Promise<unknown> {
    const id = ++this.#lastId;
    const expiresAtMs = Date.now() + OP_LIFETIME_MS;
    const request: WorkerRequest = { id, op, maxFileBytes, expiresAtMs, ...(draftCard && { draftCard }) };
    (this.#worker ??= this.#start()).postMessage(request);
    const call = { ...Promise.withResolvers<unknown>(), timings };
    this.#pending.set(id, call);
    return call.promise;
  }

  async close(): Promise<void> {
    await this.#worker?.terminate();
  }

  #start(): Worker {
    const worker = new Worker(this.#scriptPath, {
      name: 'messages-worker',
      workerData: { installDir: this.#getInstallDir() },
    });
    const lose = (reason: string) => () => {
      // An exit follows the error, and by then the next worker may already have calls.
      if (this.#worker !== worker) return;
      this.#worker = undefined;
      for (const call of this.#pending.values()) call.reject(new Error(reason));
      this.#pending.clear();
    };
    worker
      .on('message', (message: unknown) => this.#settle(message))
      .on('error', lose('messages_worker_failed'))
      .on('exit', lose('messages_worker_exited'))
      .unref();
    return worker;
  }

  #settle(message: unknown): void {
    const checked = workerReply.check(message, []);
    if (!checked.ok) return;
    const reply = checked.value;
    const call = this.#pending.get(reply.id);
    if (!call) return;
    this.#pending.delete(reply.id);
    if (reply.kind !== 'result')
      return call.reject(
        reply.kind === 'not-sent' ? new MessageNotSentError(reply.error) : new Error(reply.error),
      );
    Object.assign(call.timings, reply.timings);
    call.resolve(reply.result);
  }
}
