import { setTimeout } from 'node:timers/promises';
import type { Secrets } from '../../../../desktop-runtime/contract/secrets.ts';

/**
 * At every start of the app, the keyring takes its time to answer. With `whenAnswered`, the app stops waiting before
 * the user has typed the password.
 */
export function createSlowKeyring(secrets: Secrets, whenAnswered?: Promise<void>): Secrets {
  let isOpen = false;
  const open = async () => {
    await whenAnswered;
    isOpen = await secrets.whenSettled();
    return isOpen;
  };
  return {
    ...secrets,
    isAvailable: () => isOpen,
    async whenSettled() {
      await setTimeout(5);
      return whenAnswered ? false : open();
    },
    async whenOpen() {
      await open();
    },
  };
}
