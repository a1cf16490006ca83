import type { CardKind } from '../../../card-formats/resultCard.ts';
import type { CardKindParts } from './cardKind.ts';

/** One line for each kind that is drawn. A message with any other kind shows its prose; purchases become receipts. */
export const cardKinds: { [Kind in CardKind]?: CardKindParts<Kind> } = {
  // LATER(card-families): flights; hotels, cars, places and dining; shopping, shipment, weather and Zell.
};

export const partsOfKind = <Kind extends CardKind>(kind: Kind): CardKindParts<Kind> | undefined =>
  cardKinds[kind];
