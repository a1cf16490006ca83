import type { ShipmentCard } from '../../../../../card-formats/shipments/shipment.ts';
import type { CardLayout } from '../../../cards/cardKind.ts';
import { arrivalDayMsOf, STAGE_FACTS, trackingOf } from '../../../cards/shipment/shipmentFacts.ts';
import { cardFrameHeight, cardMeasures, cardSectionHeight } from './measures.ts';

const ROUTE_PX = 28;
const ITEMS_PX = 40;

export function shipmentCardHeight(card: ShipmentCard, { isSuperseded }: CardLayout): number {
  const { headerWithSubtitlePx, linePx, footerPx } = cardMeasures;
  if (isSuperseded) return cardFrameHeight(headerWithSubtitlePx);
  const newsPx = [
    card.status || arrivalDayMsOf(card) !== null ? linePx : 0,
    STAGE_FACTS[card.stage].progress === null ? 0 : ROUTE_PX,
  ];
  return cardFrameHeight(
    headerWithSubtitlePx,
    newsPx.some(Boolean) ? cardSectionHeight(...newsPx) : 0,
    cardSectionHeight(ITEMS_PX),
    trackingOf(card) ? footerPx : 0,
  );
}
