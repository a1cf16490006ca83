import { setTimeout as sleep } from 'node:timers/promises';

/** How long anything may take on a machine that is busy with other journeys. */
export const PATIENCE_MS = 60_000;

/** Calls `look` until it finds something; if it throws, it has found nothing. Works without a test runner. */
export async function until<Found>(
  what: string,
  look: () => Promise<Found | undefined> | Found | undefined,
  signal?: AbortSignal,
): Promise<Found> {
  const deadline = Date.now() + PATIENCE_MS;
  let cause: unknown;
  while (Date.now() < deadline) {
    signal?.throwIfAborted();
    try {
      const found = await look();
      if (found !== undefined) return found;
    } catch (error) {
      cause = error;
    }
    await sleep(25);
  }
  throw new Error(`Timed out waiting for ${what}.`, { cause });
}
