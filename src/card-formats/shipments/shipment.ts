import { DAY_MS } from '../../foundation/timing/durations.ts';
import { isNumberIn } from '../../foundation/validate/bounded.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import { type CardTextKind, cardTextProblemOf } from '../checks/cardText.ts';
import { matching, passes } from '../checks/checks.ts';
import { type Need, StrictReader, unlessEmpty } from '../checks/strictReader.ts';

const SHIPMENT_LIMITS = {
  chars: { merchant: 80, orderNumber: 80, status: 120, title: 200, carrier: 60 },
  items: 30,
  images: 4,
} as const;
const { chars } = SHIPMENT_LIMITS;

export const SHIPMENT_STAGES = [
  'ordered',
  'shipped',
  'out_for_delivery',
  'delayed',
  'delivered',
  'returned',
  'cancelled',
] as const;
export type ShipmentStage = (typeof SHIPMENT_STAGES)[number];

const STAGES_UNDER_WAY: readonly unknown[] = ['ordered', 'shipped', 'out_for_delivery'];

/** A host name. */
const site = matching(/^(?:[a-z\d-]+\.)+[a-z\d-]+$/i);

export interface Shipment {
  merchant: { name: string; url: string; logoUrl?: string };
  orderNumber: string;
  stage: ShipmentStage;
  status?: string;
  expectedDeliveryDate?: string;
  items: { title: string; quantity?: number; images?: string[] }[];
  tracking?: { url: string; carrier?: string; site?: string };
}

export interface ShipmentCard extends Shipment {
  kind: 'shipment';
  v: 1;
  site: string;
  sentAtMs: number;
}

class ShipmentReader extends StrictReader {
  cardText(label: string, value: unknown, max: number, need: Need, kind: CardTextKind) {
    const text = this.text(label, value, max, need);
    // A stored card keeps what it says. The page shows the real site beside it.
    const problems = text === undefined || !this.strict ? [] : cardTextProblemOf(label, text, kind);
    return problems.length === 0 ? text : this.refuse(...problems);
  }

  merchant(value: unknown): Shipment['merchant'] | undefined {
    const given = this.record('merchant', value);
    if (!given) return undefined;
    const name = this.cardText('merchant.name', given.name, chars.merchant, 'required', {
      kind: 'name',
      example: 'Alder Books',
    });
    const url = this.url('merchant.url', given.url, 'required');
    const logoUrl = this.url('merchant.logoUrl', given.logoUrl, 'optional');
    return name && url ? withoutAbsent({ name, url, logoUrl }) : undefined;
  }

  /** A stored card grows old, so only a new one is held to today. Two days allow for any time zone. */
  deliveryDate(value: unknown, stage: ShipmentStage | undefined, nowMs: number): string | undefined {
    const date = this.optionalDate('expectedDeliveryDate', value);
    const isPast = date !== undefined && Date.parse(date) < nowMs - 2 * DAY_MS;
    if (!this.strict || !isPast || !STAGES_UNDER_WAY.includes(stage)) return date;
    return this.refuse(
      'expectedDeliveryDate is in the past; send the date the order page shows now, or leave it out.',
    );
  }

  item(label: string, value: unknown): Shipment['items'][number] | undefined {
    const given = this.record(label, value);
    if (!given) return undefined;
    const title = this.cardText(`${label}.title`, given.title, chars.title, 'required', 'text');
    const quantity = this.optionalQuantity(`${label}.quantity`, given.quantity);
    const readImage = (path: string, image: unknown) => this.url(path, image, 'required');
    const images = this.optionalList(`${label}.images`, given.images, readImage, SHIPMENT_LIMITS.images);
    return title ? withoutAbsent({ title, quantity, images }) : undefined;
  }

  tracking(value: unknown): Shipment['tracking'] {
    const given = this.record('tracking', value, 'optional');
    if (!given) return undefined;
    const url = this.url('tracking.url', given.url, 'required');
    const carrier = this.cardText(
      'tracking.carrier',
      given.carrier,
      chars.carrier,
      'optional',
      'plain-words',
    );
    return url ? withoutAbsent({ url, carrier }) : undefined;
  }
}

export function readShipmentCardStrict(
  value: unknown,
  { strict = true, nowMs = Date.now() } = {},
): { card?: Shipment; errors: string[] } {
  const reader = new ShipmentReader({ strict });
  const { errors } = reader;
  const given = reader.record('shipment', value);
  if (!given) return { errors };
  const merchant = reader.merchant(given.merchant);
  const orderNumber = reader.cardText(
    'orderNumber',
    given.orderNumber,
    chars.orderNumber,
    'required',
    'text',
  );
  const stage = reader.member('stage', given.stage, SHIPMENT_STAGES);
  const status = reader.cardText('status', given.status, chars.status, 'optional', 'headline');
  const expectedDeliveryDate = reader.deliveryDate(given.expectedDeliveryDate, stage, nowMs);
  const items = unlessEmpty(
    reader.list('items', given.items, 1, (label, item) => reader.item(label, item), SHIPMENT_LIMITS.items),
  );
  const tracking = reader.tracking(given.tracking);
  if (!merchant || !orderNumber || !stage || !items) return { errors };
  const card = withoutAbsent({ merchant, orderNumber, stage, status, expectedDeliveryDate, items, tracking });
  return { card, errors };
}

export function readShipmentCard(value: unknown): ShipmentCard | undefined {
  if (!isUnknownRecord(value) || value.kind !== 'shipment' || !isNumberIn(value.v, 1)) return undefined;
  const { sentAtMs } = value;
  if (!passes(site, value.site) || !isNumberIn(sentAtMs, -Number.MAX_VALUE)) return undefined;
  const { card } = readShipmentCardStrict(value, { strict: false });
  if (!card) return undefined;
  const { tracking, ...fields } = card;
  const carrierSite = isUnknownRecord(value.tracking) ? value.tracking.site : undefined;
  return {
    kind: 'shipment',
    v: 1,
    ...fields,
    site: value.site,
    ...(tracking && { tracking: passes(site, carrierSite) ? { ...tracking, site: carrierSite } : tracking }),
    sentAtMs,
  };
}
