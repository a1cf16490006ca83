import type { ExecutorResponse } from '../executor/executorResponse.ts';
import { type Reply, repliesOf } from './responseFrames.ts';

/** On a slow line, all other answers wait for as long as one batch takes. */
const BATCH_BYTES = 512 * 1024;
/** What a frame weighs beyond its payload, so that many small ones fill the queue too. */
const FRAME_BYTES = 256;
const BROKEN_FILE = 'The file could not be sent: the connection broke off.';

const weightOf = (replies: readonly Reply[]) =>
  replies.reduce((sum, { size }) => sum + size + FRAME_BYTES, 0);

/** The answers that wait to be submitted, in the order in which they were made. */
export function createReplyQueue() {
  let replies: Reply[] = [];
  let weight = 0;
  const nextSeqs = new Map<string, number>();
  /** Ids of the requests for which only the final answer still matters. */
  const mutedIds = new Set<string>();
  let room: PromiseWithResolvers<void> | undefined;

  const wakeProducers = () => {
    room?.resolve();
    room = undefined;
  };
  const keepOnly = (kept: Reply[]) => {
    replies = kept;
    weight = weightOf(kept);
    if (weight < BATCH_BYTES) wakeProducers();
  };
  const mute = (requestId: string) => {
    mutedIds.add(requestId);
    keepOnly(replies.filter((reply) => reply.requestId !== requestId || reply.budgetMs !== undefined));
    wakeProducers();
  };

  return {
    /** Gives a promise while the queue is full. */
    push(response: ExecutorResponse): Promise<void> | undefined {
      const { requestId } = response;
      const made = repliesOf(response, nextSeqs.get(requestId));
      if (response.kind === 'file') nextSeqs.set(requestId, (nextSeqs.get(requestId) ?? 0) + made.length);
      const isMuted = mutedIds.has(requestId);
      const added = isMuted ? made.filter(({ budgetMs }) => budgetMs !== undefined) : made;
      replies.push(...added);
      weight += weightOf(added);
      return isMuted || weight < BATCH_BYTES ? undefined : (room ??= Promise.withResolvers()).promise;
    },
    takeBatch(): Reply[] {
      let bytes = 0;
      const overflow = replies.findIndex(
        (reply, index) => (bytes += weightOf([reply])) > BATCH_BYTES && index > 0,
      );
      const batch = overflow < 0 ? replies : replies.slice(0, overflow);
      keepOnly(replies.slice(batch.length));
      return batch;
    },
    requeue: (batch: readonly Reply[]) => keepOnly([...batch, ...replies]),
    /** Lets other requests' answers go first. Newer answers to the same requests stay behind the batch. */
    postpone(batch: readonly Reply[]) {
      const isLater = ({ requestId }: Reply) => batch.some((reply) => reply.requestId === requestId);
      keepOnly([...replies.filter((reply) => !isLater(reply)), ...batch, ...replies.filter(isLater)]);
    },
    mute,
    /** With a piece missing, the rest of a file is worth nothing. */
    failFile(requestId: string) {
      mute(requestId);
      keepOnly([
        ...replies.filter((reply) => reply.requestId !== requestId),
        ...repliesOf({ kind: 'file-error', requestId, error: BROKEN_FILE }),
      ]);
    },
    /** The request has said all that it will. */
    forget(requestId: string) {
      nextSeqs.delete(requestId);
      mutedIds.delete(requestId);
    },
    requestIds: () => replies.map(({ requestId }) => requestId),
    readyCount: () => replies.length,
  };
}
export type ReplyQueue = ReturnType<typeof createReplyQueue>;
