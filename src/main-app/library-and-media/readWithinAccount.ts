import { ATTACHMENT_READ_ABANDONED } from '../../contracts/host/attachments.ts';
import { EdgeCallFailure } from '../../foundation/edge/edgeCallFailure.ts';
import type { BoundMediaGate } from './served-media/accountMediaGate.ts';

const abandoned = (detail: string) => new EdgeCallFailure({ code: ATTACHMENT_READ_ABANDONED, detail });

/** Neither the answer nor the failure of a read ever reaches the view of another account. */
export async function readWithinAccount<Value>(
  gate: Pick<BoundMediaGate, 'whenSettled' | 'admits' | 'departures' | 'slot'>,
  /** Account of the view that asks. Undefined stands for whoever is signed in now. */
  viewSlot: string | null | undefined,
  read: () => Promise<Value>,
): Promise<Value> {
  const slot = viewSlot === undefined ? gate.slot() : viewSlot;
  // The account may come back, so one departure is worth another try.
  for (let tries = 0; tries < 2; tries++) {
    if (!gate.admits(slot)) await gate.whenSettled();
    if (!gate.admits(slot)) throw abandoned('the attachment read came from a view of a departed account');
    const { departures } = gate;
    const result = read();
    await Promise.allSettled([result]);
    if (gate.departures === departures) return result;
  }
  throw abandoned('the account departed again while the attachment read was in flight');
}
