import type { ShipmentCard, ShipmentStage } from '../../../../card-formats/shipments/shipment.ts';

interface StageFacts {
  arrival: 'arriving' | 'now_arriving' | null;
  isTrackable: boolean;
  /** How far along the way the parcel is, from 0 to 1. Null when it is no longer coming. */
  progress: number | null;
}

export const STAGE_FACTS: Record<ShipmentStage, StageFacts> = {
  ordered: { arrival: 'arriving', isTrackable: false, progress: 0.08 },
  shipped: { arrival: 'arriving', isTrackable: true, progress: 0.45 },
  out_for_delivery: { arrival: 'arriving', isTrackable: true, progress: 0.82 },
  delayed: { arrival: 'now_arriving', isTrackable: true, progress: 0.45 },
  delivered: { arrival: null, isTrackable: false, progress: 1 },
  returned: { arrival: null, isTrackable: false, progress: null },
  cancelled: { arrival: null, isTrackable: false, progress: null },
};

/** The expected day, as its start in UTC. */
export function arrivalDayMsOf({ stage, expectedDeliveryDate }: ShipmentCard): number | null {
  const dayMs = Date.parse(expectedDeliveryDate ?? '');
  return STAGE_FACTS[stage].arrival && Number.isFinite(dayMs) ? dayMs : null;
}

export const trackingOf = ({ stage, tracking }: ShipmentCard): ShipmentCard['tracking'] =>
  STAGE_FACTS[stage].isTrackable ? tracking : undefined;

export const itemImagesOf = (items: ShipmentCard['items']): string[] =>
  items.flatMap(({ images }) => images ?? []);

/** One order may come in several parcels, which hold different things. */
export const shipmentSubjectOf = ({ site, orderNumber, items }: ShipmentCard): string =>
  JSON.stringify([site.toLowerCase(), orderNumber, items.map(({ title }) => title.toLowerCase()).sort()]);
