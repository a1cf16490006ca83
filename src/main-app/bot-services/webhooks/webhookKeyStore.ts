import { createHash } from 'node:crypto';
import { mkdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { Code, ConnectError } from '@connectrpc/connect';
import { SECRETS_LOCKED_ERROR, type Secrets } from '../../../desktop-runtime/contract/secrets.ts';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import { writeFileAtomic } from '../../../foundation/durable/atomicWrite.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

export interface KeyAddress {
  backendUrl: string;
  accountScope: string;
  agentId: string;
  automationId: string;
}

interface KeyRecord {
  version: 1;
  /** When the routine was made. A new routine under the same id gets another key. */
  createdAt: number;
  key: string;
}

export interface WebhookKeyStoreDeps {
  userDataFolder: string;
  secrets: Pick<Secrets, 'isAvailable' | 'seal' | 'open'>;
  writeFile?: typeof writeFileAtomic;
}

const isKeyRecord = (value: unknown): value is KeyRecord =>
  isUnknownRecord(value) &&
  value.version === 1 &&
  typeof value.createdAt === 'number' &&
  typeof value.key === 'string';

const unavailable = () => new ConnectError('Secure storage is unavailable', Code.FailedPrecondition);
const isLocked = (error: unknown) => error instanceof Error && error.name === SECRETS_LOCKED_ERROR;

/** The backend tells a webhook's key only once. It is kept here, sealed, in a file for each routine. */
export function createAutomationWebhookKeyStore(deps: WebhookKeyStoreDeps) {
  const { secrets, writeFile = writeFileAtomic } = deps;
  const folder = join(deps.userDataFolder, 'automation-webhook-keys');
  const turns = createKeyedTaskQueue();
  /** Keys that were issued but aren't on disk yet, by the path of their file. */
  const pending = new Map<string, KeyRecord>();

  function pathOf({ backendUrl, accountScope, agentId, automationId }: KeyAddress): string {
    const name = createHash('sha256').update(
      JSON.stringify([backendUrl, accountScope, agentId, automationId]),
    );
    return join(folder, `${name.digest('hex')}.bin`);
  }
  /** Null for a file that is missing or damaged. */
  async function readRecord(path: string): Promise<KeyRecord | null> {
    const bytes = await readFile(path).catch((error: NodeJS.ErrnoException) => {
      if (error.code !== 'ENOENT') throw error;
    });
    if (!bytes) return null;
    const opened = attemptSync(() => secrets.open(bytes));
    if (!opened.ok) {
      // The file may be sound, and senders rely on its key.
      if (isLocked(opened.error)) throw unavailable();
      reportDesktopEdgeFailure('secret-store', 'decrypt', opened.error);
      return null;
    }
    // The parser's error quotes the text, so it goes nowhere.
    const parsed = attemptSync((): unknown => JSON.parse(opened.value));
    return parsed.ok && isKeyRecord(parsed.value) ? parsed.value : null;
  }

  return {
    /** Two overlapping calls of `ensure` would each have a key issued: make them inside this. */
    runExclusive: <Result>({ backendUrl, agentId, automationId }: KeyAddress, work: () => Promise<Result>) =>
      turns.run(JSON.stringify([backendUrl, agentId, automationId]), work),
    /** Gives the routine's key, or makes one. A key that couldn't be written isn't given. */
    async ensure(address: KeyAddress, createdAt: number, generate: () => Promise<string>): Promise<string> {
      if (!secrets.isAvailable()) throw unavailable();
      const path = pathOf(address);
      let record = pending.get(path) ?? (await readRecord(path));
      if (record?.createdAt === createdAt && !pending.has(path)) return record.key;
      await mkdir(folder, { recursive: true, mode: 0o700 });
      if (record?.createdAt !== createdAt) {
        // A key that can't be sealed had better not be issued.
        const trial = attemptSync(() => secrets.seal(''));
        if (!trial.ok) throw isLocked(trial.error) ? unavailable() : trial.error;
        record = { version: 1, createdAt, key: await generate() };
        pending.set(path, record);
      }
      await writeFile(path, secrets.seal(JSON.stringify(record)), { mode: 0o600 });
      pending.delete(path);
      return record.key;
    },
    async remove(address: KeyAddress): Promise<void> {
      const path = pathOf(address);
      await rm(path, { force: true });
      pending.delete(path);
    },
  };
}

export type AutomationWebhookKeyStore = ReturnType<typeof createAutomationWebhookKeyStore>;
