import { onAbort } from '../../../foundation/timing/abort.ts';

/** Makes a call for one account. The call ends when the account leaves, and isn't made at all after that. */
export function forAccount<T>(account: AbortSignal, call: () => Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    if (account.aborted) return reject(account.reason);
    const leaving = onAbort(account, () => reject(account.reason));
    void call().then(resolve, reject).finally(leaving.dispose);
  });
}
