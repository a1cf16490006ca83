import { randomUUID } from 'node:crypto';
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type Envelope, type OfflineStore, parseEnvelope, serializeEnvelope } from '@sentry/core';
import { isMissingPathError } from '../../foundation/errors/errorCause.ts';
import { createTaskQueue } from '../../foundation/tasks/taskQueue.ts';

export interface OfflineQueue extends OfflineStore {
  /**
   * Called when a report has arrived. Until then it stays on disk, even after it was taken out, since the process may
   * end.
   */
  forget(envelope: Envelope): Promise<void>;
  /** Removes all waiting reports. Those already taken out never come back either. Returns how many it removed. */
  purge(): Promise<number>;
}

const MOST_ENVELOPES = 30;
const MOST_BYTES = 512 * 1024;
const isEnvelope = (name: string) => name.endsWith('.envelope');

/** Keeps reports in a folder until there is a network, each in a file that is named after its time. */
export function openOfflineQueue(folder: string, now: () => number): OfflineQueue {
  const turns = createTaskQueue();
  const taken = new Map<Envelope, string>();

  const list = async () => {
    try {
      return (await readdir(folder)).filter(isEnvelope).sort();
    } catch (error) {
      if (isMissingPathError(error)) return [];
      throw error;
    }
  };
  const write = async (name: string, envelope: Envelope) => {
    const written = serializeEnvelope(envelope);
    if (written.length > MOST_BYTES) return;
    await mkdir(folder, { recursive: true, mode: 0o700 });
    await writeFile(join(folder, name), written, { mode: 0o600 });
    const names = await list();
    for (const old of names.slice(0, Math.max(0, names.length - MOST_ENVELOPES)))
      await rm(join(folder, old), { force: true });
  };

  return {
    push: (envelope) =>
      turns.run(() => write(`${String(now()).padStart(15, '0')}-${randomUUID()}.envelope`, envelope)),
    unshift: async (envelope) => void taken.delete(envelope),
    shift: () =>
      turns.run(async () => {
        const underWay = new Set(taken.values());
        for (const name of await list().catch(() => [])) {
          if (underWay.has(name)) continue;
          const path = join(folder, name);
          try {
            const envelope = parseEnvelope(await readFile(path));
            taken.set(envelope, name);
            return envelope;
          } catch {
            // A killed process left half of it.
            await rm(path, { force: true });
          }
        }
        return undefined;
      }),
    forget: (envelope) =>
      turns.run(async () => {
        const name = taken.get(envelope);
        if (name === undefined) return;
        await rm(join(folder, name), { force: true });
        taken.delete(envelope);
      }),
    purge: () =>
      turns.run(async () => {
        const names = await list();
        for (const name of names) await rm(join(folder, name), { force: true });
        taken.clear();
        return names.length;
      }),
  };
}
