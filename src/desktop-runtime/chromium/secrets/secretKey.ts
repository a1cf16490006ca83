import { execFile } from 'node:child_process';
import { createRequire } from 'node:module';
import { promisify } from 'node:util';
import type { AsyncEntry } from '@napi-rs/keyring';
import { KEY_LENGTH } from './sealing.ts';

const run = promisify(execFile);

export type SecretKey = { kind: 'key'; key: Uint8Array } | { kind: 'locked' } | { kind: 'missing' };

/** What the keeper writes: the key, or the library's name of what went wrong. */
interface Answer {
  key?: string;
  fault?: string;
}

/** The library's word for a store that is locked, and for a user who dismisses its question. */
const LOCKED_FAULT = 'NoStorageAccess';

/**
 * Reads the app's key from the desktop's secret service, which keeps a new one if it has none. The service may ask the
 * user to unlock it. No process can exit while it waits for that, so a separate one waits, and ends with the host.
 */
export async function readSecretKey(appName: string): Promise<SecretKey> {
  const library = createRequire(import.meta.url).resolve('@napi-rs/keyring');
  const script = `(${keepKey.toString()})(...process.argv.slice(1))`;
  const args = ['-e', script, library, appName, String(KEY_LENGTH), LOCKED_FAULT];
  try {
    const { stdout } = await run(process.execPath, args);
    return readAnswer(stdout);
  } catch {
    return { kind: 'missing' };
  }
}

function readAnswer(output: string): SecretKey {
  const { key, fault } = JSON.parse(output) as Answer;
  const bytes = Uint8Array.fromBase64(key ?? '');
  if (bytes.length === KEY_LENGTH) return { kind: 'key', key: bytes };
  return { kind: fault === LOCKED_FAULT ? 'locked' : 'missing' };
}

/** Runs in the other process as text, so it can name nothing of this file. */
async function keepKey(library = '', appName = '', keyLength = '', lockedFault = ''): Promise<void> {
  // The input ends with the host.
  process.stdin.once('end', () => process.kill(process.pid, 'SIGKILL')).resume();
  const reach = async (): Promise<Answer> => {
    const { AsyncEntry: Entry } = process.getBuiltinModule('node:module').createRequire(library)(library) as {
      AsyncEntry: typeof AsyncEntry;
    };
    // Otherwise the kernel would keep the key where there is no such service, and forget it at the next restart.
    const entry = new Entry(appName, 'sealing-key', { linux: { store: 'secret-service' } });
    if (!(await entry.getSecret()))
      await entry.setSecret(process.getBuiltinModule('node:crypto').randomBytes(Number(keyLength)));
    const key = await entry.getSecret();
    return { key: Buffer.from(key ?? []).toString('base64') };
  };
  const ask = () => reach().catch((error): Answer => ({ fault: String((error as { code?: unknown }).code) }));
  let answer = await ask();
  // The library cuts zeros off the numbers that it agrees on with the service, and KWallet refuses one in a hundred.
  for (let left = 2; left > 0 && answer.fault && answer.fault !== lockedFault; left--) answer = await ask();
  process.stdout.write(JSON.stringify(answer), () => process.exit());
}
