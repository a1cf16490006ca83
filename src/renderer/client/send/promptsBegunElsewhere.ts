import type { Handle } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import type { Outbox } from './outbox.ts';
import { createSendHolds } from './sendNews.ts';
import type { SendRecord } from './sendRecord.ts';

/** A window needs less to hold a prompt and store it. */
const STORING_MS = 500;

/**
 * Looks after prompts that other windows are about to store. If such a window ended first, nobody else would know of
 * the prompt, whose words have left the composers of all windows. So the window that gets its hold stores the prompt,
 * if the storage lacks it. That can't double it, since it keeps its nonce.
 */
export function watchPromptsBegunElsewhere(outbox: Outbox, takeUp: () => Promise<void>) {
  const { accountSlot, storage, clock, lifetime } = outbox;
  const patience = createDelayPolicy({ name: 'send-begun-elsewhere', delayMs: STORING_MS, clock });
  /** Separate from the holds of the sends that this window knows, since it may wait for both at the same time. */
  const holds = createSendHolds(accountSlot);
  const awaited = new Map<string, { look: Handle; record: SendRecord | undefined }>();

  const forget = (nonce: string) => {
    awaited.get(nonce)?.look.dispose();
    awaited.delete(nonce);
    holds.release(nonce);
  };
  const waitFor = (nonce: string, record: SendRecord | undefined) => {
    const later = (act: () => void) => awaited.set(nonce, { look: patience.arm(act), record });
    const look = () => reportOutcome('send-journal', lookForIt(nonce, record));
    // Where it couldn't be stored, the hold may come before the news that it has ended.
    later(() => holds.take(nonce, () => later(look)));
  };
  const storeMissing = async (nonce: string, record: SendRecord | undefined) => {
    const stored = await storage.read(accountSlot, nonce);
    if (!lifetime.aborted && awaited.has(nonce) && !stored && record)
      await storage.write(accountSlot, record);
  };
  const lookForIt = async (nonce: string, record: SendRecord | undefined) => {
    try {
      await storeMissing(nonce, record);
      if (lifetime.aborted || !awaited.has(nonce)) return;
    } catch (error) {
      captureError(error, { area: 'send-journal', level: 'warning' });
      holds.release(nonce);
      if (awaited.has(nonce)) waitFor(nonce, record);
      return;
    }
    // It counts as begun until it is known from the storage.
    holds.release(nonce);
    await takeUp().finally(() => forget(nonce));
  };

  lifetime.addEventListener('abort', () => [...awaited.keys()].forEach(forget));
  return {
    isAny: () => awaited.size > 0,
    /** Stores what hanging windows have yet to store. If they go on, they store it once more. */
    async storeAll(): Promise<void> {
      await Promise.all([...awaited].map(([nonce, { record }]) => storeMissing(nonce, record)));
      await takeUp();
    },
    note(nonce: string, record?: SendRecord): void {
      forget(nonce);
      waitFor(nonce, record);
    },
    /** This window knows the prompt from the storage, or it has ended. */
    forget,
  };
}
