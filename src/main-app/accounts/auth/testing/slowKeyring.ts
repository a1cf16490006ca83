import { setTimeout } from 'node:timers/promises';
import type { Secrets } from '../../../../desktop-runtime/contract/secrets.ts';

/** At every start of the app, the keyring takes its time to answer. */
export function createSlowKeyring(secrets: Secrets): Secrets {
  let isSettled = false;
  return {
    ...secrets,
    isAvailable: () => isSettled && secrets.isAvailable(),
    async whenSettled() {
      await setTimeout(5);
      const isAvailable = await secrets.whenSettled();
      isSettled = true;
      return isAvailable;
    },
  };
}
