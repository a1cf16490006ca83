import { setTimeout } from 'node:timers/promises';
import type { Secrets } from '../../../../desktop-runtime/contract/secrets.ts';

/**
 * At every start of the app, the keyring takes its time to answer. Given the moment at which the user types its
 * password, nobody waits that long.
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
