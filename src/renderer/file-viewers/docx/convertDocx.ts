import { createWorkerJob, type WorkerJob } from '../unpacking/workerJob.ts';
import type { DocxReply, DocxRequest } from './docxWorker.ts';

export type DocxConversion = { kind: 'loading' } | DocxReply;

const startWorker = () => new Worker(new URL('./docxWorker.ts', import.meta.url), { type: 'module' });

export const convertDocx = (request: DocxRequest): WorkerJob<DocxConversion, DocxRequest> =>
  createWorkerJob<DocxConversion, DocxReply, DocxRequest>({
    startWorker,
    request,
    initial: { kind: 'loading' },
    failed: { kind: 'failed' },
    take: (_, reply) => reply,
    isAnswered: ({ kind }) => kind !== 'loading',
  });
