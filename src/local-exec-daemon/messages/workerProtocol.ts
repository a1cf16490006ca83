import { anyValue, choice, flag, number, text } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject, rpcOptional, rpcUnion } from '../../foundation/validate/rpcValidator.ts';

export const workerStartData = rpcObject({ installDir: text });

export const workerRequest = rpcObject({
  id: number,
  op: anyValue,
  maxFileBytes: number,
  expiresAtMs: number,
  draftCard: rpcOptional(flag),
});
export type WorkerRequest = Checked<typeof workerRequest>;

const timings = rpcObject({ helperMs: rpcOptional(number), sqliteMs: rpcOptional(number) });

export const workerReply = rpcUnion(
  rpcObject({ id: number, kind: choice('result'), result: anyValue, timings }),
  // `not-sent`: a send that failed before the helper was asked.
  rpcObject({ id: number, kind: choice('error', 'not-sent'), error: text }),
);
export type WorkerReply = Checked<typeof workerReply>;
