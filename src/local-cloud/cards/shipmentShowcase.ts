import { SHIPMENT_STAGES, type ShipmentStage } from '../../card-formats/shipments/shipment.ts';
import { DAY_MS } from '../../foundation/timing/durations.ts';
import type { Scene, Shown } from './showcase.ts';

const NEWS: Record<ShipmentStage, { status: string; inDays: number }> = {
  ordered: { status: 'Being packed', inDays: 4 },
  shipped: { status: 'Left the Swansea depot', inDays: 2 },
  out_for_delivery: { status: 'On the van, four stops away', inDays: 0 },
  delayed: { status: 'Held up by the storm', inDays: 5 },
  delivered: { status: 'Left with your neighbour', inDays: 0 },
  returned: { status: 'Back with the shop', inDays: 0 },
  cancelled: { status: 'Cancelled at your request', inDays: 0 },
};

/** One order, at the stage that the variant names. Each such card supersedes the one before. */
export function shipmentShowcase({ picture, nowMs, variant }: Scene): Shown<'shipment'> {
  const stage = SHIPMENT_STAGES.find((each) => each === variant) ?? 'shipped';
  const { status, inDays } = NEWS[stage];
  return {
    lead: 'There is news of your order:',
    line: `Order A-1042 from Alder & Ash: ${status}`,
    card: {
      kind: 'shipment',
      v: 1,
      sentAtMs: nowMs,
      site: 'alder.example.test',
      merchant: {
        name: 'Alder & Ash',
        url: 'https://alder.example.test/',
        logoUrl: picture('logo', 'Alder green'),
      },
      orderNumber: 'A-1042',
      stage,
      status,
      expectedDeliveryDate: new Date(nowMs + inDays * DAY_MS).toISOString().slice(0, 10),
      items: [
        { title: 'Stoneware mug', quantity: 2, images: [picture('product', 'red mug')] },
        { title: 'Pocket atlas of the coast', images: [picture('product', 'purple book')] },
        { title: 'Reading lamp', images: [picture('product', 'blue lamp')] },
      ],
      tracking: {
        url: 'https://parcels.example.test/track',
        carrier: 'Puffin Post',
        site: 'parcels.example.test',
      },
    },
  };
}
