import { createLexingService } from './lexingService.ts';
import type { WorkerRequest } from './protocol.ts';

const serve = createLexingService((reply) => postMessage(reply));
addEventListener('message', ({ data }: MessageEvent<WorkerRequest>) => serve(data));
