import { createByteBudgetLru } from '../../foundation/byteBudgetLru.ts';
import type { ExecutorResponse } from './executorResponse.ts';
import type { RequestOrigin } from './requestOrigin.ts';

const MAX_REMEMBERED_SENDS = 256;

export interface Send {
  origin: RequestOrigin;
  requestId: string;
  sendKey?: string | undefined;
  opJson: string;
}

/** Remembers the answers to sends, so that nobody is texted twice when a send is delivered again. */
export function createFinishedSends() {
  const createMemory = () =>
    createByteBudgetLru<{ opJson: string; response: ExecutorResponse }>(MAX_REMEMBERED_SENDS, () => 1);
  const finishedSends = createMemory();
  const sentByKey = createMemory();
  const idOf = ({ origin, requestId }: Send) => JSON.stringify([origin.key, requestId]);
  // By account: a send may come again over the other transport.
  const keyOf = ({ origin, sendKey }: Send) => JSON.stringify([origin.accountScope, sendKey]);

  return {
    /** Only a settled answer binds the key: after "ask", the same send comes again with its approval. */
    rememberSend(send: Send, response: ExecutorResponse, { isSettled }: { isSettled: boolean }): void {
      const finished = { opJson: send.opJson, response };
      finishedSends.set(idOf(send), finished);
      if (send.sendKey && isSettled) sentByKey.set(keyOf(send), finished);
    },
    findReplay(send: Send): ExecutorResponse | undefined {
      const { requestId } = send;
      const finished =
        finishedSends.get(idOf(send)) ?? (send.sendKey ? sentByKey.get(keyOf(send)) : undefined);
      if (!finished) return undefined;
      return finished.opJson === send.opJson
        ? { ...finished.response, requestId }
        : { kind: 'messages-error', requestId, error: 'messages_send_key_reused' };
    },
  };
}
