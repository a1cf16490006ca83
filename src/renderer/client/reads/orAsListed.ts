import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import { isEndOfAccount } from '../../platform/errorReports.ts';

/** What cuts off an answer mostly lasts for a moment, and keeps the list away too. */
const looks = createRetryPolicy({
  name: 'look-after-write',
  initialDelayMs: 500,
  maxDelayMs: 1000,
  maxAttempts: 3,
  shouldRetry: (error) => !isEndOfAccount(error),
});
/** Whoever has pressed waits for the end, mostly before a dialog. On a line that hangs, each look takes its full time. */
const patience = createDeadlinePolicy({ name: 'look-after-write-patience', timeoutMs: 10_000 });

/**
 * Gives the list that a write leaves behind. When the write fails, the list is read: its answer may have been lost, or
 * somebody else may have done the same before. What stands there as it was wanted is no failure.
 *
 * - `read` asks for the list by a call of its own. A store's reread won't do: the write itself makes the store read
 *   again, which overtakes that, and the old list would be compared.
 * - `isAsWanted` compares all that was written, or a refusal would pass for success. What no list shows, such as a
 *   password, can't be looked up: the host repeats such writes (`repeatLostWrites.ts`).
 * - A write that answers something else is turned into a list first, or the list into its answer.
 * - `account` ends the looks when its account leaves, and with them whatever waits for the answer: the pause between two
 *   is no call, which would end by itself.
 */
export async function orAsListed<List>(
  write: Promise<List>,
  read: () => Promise<List>,
  isAsWanted: (list: List) => boolean,
  account?: AbortSignal,
): Promise<List> {
  try {
    return await write;
  } catch (error) {
    if (isEndOfAccount(error)) throw error;
    account?.throwIfAborted();
    const found = await patience
      .run((signal) => looks.runWithRetry(read, signal), account)
      .then(
        (list) => ({ list }),
        () => null,
      );
    account?.throwIfAborted();
    if (!found || !isAsWanted(found.list)) throw error;
    return found.list;
  }
}
