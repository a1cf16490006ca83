import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import { isAccountChangedError } from '../../platform/errorReports.ts';

/** Whatever cuts off an answer mostly lasts for a moment, and keeps the list away too. */
const looks = createRetryPolicy({
  name: 'look-after-write',
  initialDelayMs: 500,
  maxDelayMs: 1000,
  maxAttempts: 3,
  shouldRetry: (error) => !isAccountChangedError(error),
});
/**
 * The user waits for the outcome of what they pressed, mostly with a dialog open. On a line that hangs, each look takes
 * its full time.
 */
const patience = createDeadlinePolicy({ name: 'look-after-write-patience', timeoutMs: 10_000 });

/**
 * Gives the list that a write leaves behind. If the write fails, the list is read: the write's answer may have been
 * lost, or somebody else may have made the same change before. If the list is as it was wanted, the write hasn't
 * failed.
 *
 * - `read` asks for the list by a call of its own. A store's reread won't do: the write itself makes the store read
 *   again, which overtakes that reread, and the old list would be compared.
 * - `isAsWanted` compares all that was written, or a refusal would pass for success. What no list shows, such as a
 *   password, can't be looked up: the host repeats such writes (`repeatLostWrites.ts`).
 * - If a write answers with something else than the list, turn its answer into a list first, or the list into its
 *   answer.
 * - `account` ends the reads when its account leaves, and with them everything that waits for the answer. The pause
 *   between two reads is no call, so it wouldn't end by itself.
 */
export async function withLostWriteCheck<List>(
  write: Promise<List>,
  read: () => Promise<List>,
  isAsWanted: (list: List) => boolean,
  account?: AbortSignal,
): Promise<List> {
  try {
    return await write;
  } catch (error) {
    if (isAccountChangedError(error)) throw error;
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
