import { readSpendRequest } from '../../../../../card-formats/orders/spendRequest.ts';
import type { SendMessageEntry } from '../../../../../card-formats/transcriptEntry.ts';
import { detailLinesHeight, itemRowsHeight } from '../../../cards/order-outcomes/orderCardHeights.ts';
import { cardFrameHeight } from '../cards/measures.ts';
import { requestBlocks } from './blocks.ts';

const HEADER_PX = 74;
const METHOD_PX = 44;

/** Follows `commerce/payments/approval/VirtualCardApprovalCard.tsx`. */
export function spendRequestHeight(entry: SendMessageEntry): number | null {
  const request = readSpendRequest(entry.message.approval);
  if (!request) return null;
  if (request.status !== 'pending') return requestBlocks.settledPx;
  const { items, flights, charges } = request;
  return cardFrameHeight(
    HEADER_PX,
    flights ? detailLinesHeight(flights.length) : itemRowsHeight(items.length),
    METHOD_PX,
    detailLinesHeight(charges.length + 1),
    requestBlocks.actionsPx,
  );
}
