import { lazy } from '../../../foundation/lazy.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { type Secrets, SECRETS_LOCKED_ERROR } from '../../contract/secrets.ts';
import { askAtOnce } from '../desktop-services/askAtOnce.ts';
import type { BusObject } from '../desktop-services/bus.ts';
import { makeFirstKeyring } from './firstKeyring.ts';
import { createSealing } from './sealing.ts';
import { readSecretKey, type SecretKey } from './secretKey.ts';

/** Nobody waits longer for a user who has to find a password, or who never sees the question. */
const unlocking = createDeadlinePolicy({ name: 'tamb-secret-service', timeoutMs: 60_000 });

/** A start into the tray shows no window, and a service may not answer. */
const preparing = createDeadlinePolicy({ name: 'tamb-before-keyring-question', timeoutMs: 5000 });

const KEYRING: BusObject = {
  service: 'org.freedesktop.secrets',
  path: '/org/freedesktop/secrets/aliases/default',
  interface: 'org.freedesktop.DBus.Properties',
};

type State =
  | { kind: 'asking' }
  | { kind: 'open'; sealing: Pick<Secrets, 'seal' | 'open'> }
  | { kind: 'locked' | 'missing' };

export function createSecrets(appName: string, whenWindowShows: Promise<void>): Secrets {
  let state: State = { kind: 'asking' };
  let settled: Promise<boolean> | null = null;
  const opened = Promise.withResolvers<void>();

  const take = (found: SecretKey) => {
    if (state.kind === 'open') return;
    state = found.kind === 'key' ? { kind: 'open', sealing: createSealing(found.key) } : found;
    if (state.kind === 'open') opened.resolve();
  };
  const read = () => {
    const reading = readSecretKey(appName);
    return unlocking
      .run(() => reading)
      .catch((): SecretKey => {
        // The question stays on the screen, for a user who may be away while the session starts.
        void reading.then(take);
        return { kind: 'locked' };
      });
  };
  /** KWallet's question for the password would lie behind a window that comes after it, and that waits for the answer. */
  const canAsk = lazy(() => preparing.run(() => whenWindowShows).catch(() => {}));
  const ask = async () => {
    if (await isLocked()) await canAsk();
    let found = await read();
    if (found.kind === 'locked') {
      await canAsk();
      if (await makeFirstKeyring(process.env)) found = await read();
    }
    take(found);
    return state.kind === 'open';
  };
  const reach = () => {
    if (state.kind === 'open') return state.sealing;
    const error = new Error(`the secret service can't be used: ${state.kind}`);
    if (state.kind === 'locked') error.name = SECRETS_LOCKED_ERROR;
    throw error;
  };

  return {
    isAvailable: () => state.kind === 'open',
    whenSettled: () => (settled ??= ask()),
    whenOpen: () => opened.promise,
    seal: (text) => reach().seal(text),
    open: (bytes) => reach().open(bytes),
  };
}

const isLocked = () =>
  preparing
    .run((signal) => askAtOnce(KEYRING, 'Get', ['org.freedesktop.Secret.Collection', 'Locked'], signal))
    .then((answer) => answer.includes('true'))
    .catch(() => false);
