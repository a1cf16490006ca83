import { randomBytes } from 'node:crypto';
import { createSealing, KEY_LENGTH } from '../chromium/secrets/sealing.ts';
import { type Secrets, SECRETS_LOCKED_ERROR } from '../contract/secrets.ts';
import type { World } from './world.ts';

export function createSecrets(world: World): Secrets {
  const sealing = createSealing(randomBytes(KEY_LENGTH));
  let isAvailable: boolean | null = null;

  const reach = () => {
    if (world.secretService === 'available') return sealing;
    const error = new Error(`the secret service is ${world.secretService}`);
    if (world.secretService === 'locked') error.name = SECRETS_LOCKED_ERROR;
    throw error;
  };
  return {
    isAvailable: () => isAvailable ?? false,
    whenSettled: async () => (isAvailable ??= world.secretService === 'available'),
    // Nobody answers a question later on.
    whenOpen: () => new Promise(() => {}),
    seal: (text) => reach().seal(text),
    open: (bytes) => reach().open(bytes),
  };
}
