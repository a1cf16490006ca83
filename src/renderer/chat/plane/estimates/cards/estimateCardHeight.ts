import type { ResultCard } from '../../../../../card-formats/resultCard.ts';
import { captureError } from '../../../../platform/errorReports.ts';
import type { CardLayout } from '../../../cards/cardKind.ts';
import { partsOfKind } from '../../../cards/cardKinds.ts';

/** 0 for a kind that isn't drawn inside its message. */
export function estimateCardHeight(card: ResultCard, layout: CardLayout): number {
  try {
    const px = partsOfKind(card.kind)?.height(card, layout) ?? 0;
    return Number.isFinite(px) ? px : 0;
  } catch (error) {
    // A card is outside input, and the plane estimates outside of every row's error boundary.
    captureError(error, { area: 'card-estimate' });
    return 0;
  }
}
