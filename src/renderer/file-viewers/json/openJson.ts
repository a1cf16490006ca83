import { createWorkerJob, type WorkerJob } from '../unpacking/workerJob.ts';
import type { JsonReply, JsonRequest } from './jsonWorker.ts';

export type OpenedJson = { kind: 'loading' } | JsonReply;

const startWorker = () => new Worker(new URL('./jsonWorker.ts', import.meta.url), { type: 'module' });

export const openJson = (bytes: Uint8Array): WorkerJob<OpenedJson, JsonRequest> =>
  createWorkerJob<OpenedJson, JsonReply, JsonRequest>({
    startWorker,
    request: { bytes },
    initial: { kind: 'loading' },
    failed: { kind: 'failed' },
    take: (_, reply) => reply,
    isAnswered: ({ kind }) => kind !== 'loading',
    hasMoreRequests: true,
  });
