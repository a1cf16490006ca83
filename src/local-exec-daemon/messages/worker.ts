import { parentPort, workerData } from 'node:worker_threads';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { type CallMacHelper, callMacHelper } from '../../foundation/mac-helper/callMacHelper.ts';
import { MacMessagesHelperClient } from '../../foundation/mac-helper/messagesClient.ts';
import type { MessagesTimings } from '../executor/executorResponse.ts';
import { MessageNotSentError } from '../executor/messagesOps.ts';
import { dispatchMessagesOp } from './dispatch.ts';
import { checkedOp } from './opShapes.ts';
import { type WorkerReply, type WorkerRequest, workerRequest, workerStartData } from './workerProtocol.ts';

const { installDir } = checkedOp(workerStartData, workerData);

async function answer({ id, op, draftCard, ...limits }: WorkerRequest): Promise<WorkerReply> {
  const timings: MessagesTimings = {};
  const call: CallMacHelper = (...request) => {
    const startedAt = performance.now();
    return callMacHelper(...request).finally(() => {
      timings.helperMs = (timings.helperMs ?? 0) + Math.round(performance.now() - startedAt);
    });
  };
  const helper = new MacMessagesHelperClient({ installDir, call, draftCardSends: draftCard });
  try {
    return {
      id,
      kind: 'result',
      result: await dispatchMessagesOp(helper, op, { ...limits, timings }),
      timings,
    };
  } catch (error) {
    return {
      id,
      kind: error instanceof MessageNotSentError ? 'not-sent' : 'error',
      error: errorMessage(error),
    };
  }
}

parentPort?.on('message', (message: unknown) => {
  void answer(checkedOp(workerRequest, message)).then((reply) => parentPort?.postMessage(reply));
});
