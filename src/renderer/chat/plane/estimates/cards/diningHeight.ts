import type { DiningCard } from '../../../../../card-formats/dining/dining.ts';
import type { CardLayout } from '../../../cards/cardKind.ts';
import { type DiningItemView, diningItemView } from '../../../cards/dining/diningFacts.ts';
import { cardFrameHeight, cardMeasures, cardSectionHeight, charactersPerLine } from './measures.ts';

// Sizes as in `cards/dining/dining.css`.
const { insetPx, linePx, smallLinePx, rulePx } = cardMeasures;
const SIZES = { hero: { photoPx: 180, titlePx: 22 }, compact: { photoPx: 104, titlePx: linePx } };
const CONTROL_PX = 28;
const TIME_WIDTH_PX = 76;
const TIMES_GAP_PX = 6;
const FOOTER_PX = 40;
const NOTICE_CHARACTERS = { reserved: 38, waitlisted: 40, card_required: 55, no_times: 39 };

function diningItemHeight(view: DiningItemView, size: keyof typeof SIZES, widthPx: number): number {
  const { restaurant, notice, times, action } = view;
  const { photoPx, titlePx } = SIZES[size];
  const hasBlurb = size === 'hero' && restaurant.address !== undefined;
  const perRow = Math.max(
    1,
    Math.floor((widthPx - 2 * insetPx + TIMES_GAP_PX) / (TIME_WIDTH_PX + TIMES_GAP_PX)),
  );
  const timeRows = Math.ceil(times.length / perRow);
  const body = cardSectionHeight(
    titlePx + smallLinePx + (restaurant.rating ? linePx : 0) + (hasBlurb ? smallLinePx : 0),
    notice ? linePx * Math.ceil(NOTICE_CHARACTERS[notice.kind] / charactersPerLine(widthPx)) : 0,
    Math.max(0, timeRows * (CONTROL_PX + TIMES_GAP_PX) - TIMES_GAP_PX),
    action ? CONTROL_PX : 0,
  );
  return (restaurant.photoUrl ? photoPx : 0) + body;
}

/** The first pick fills the width. The others stand in pairs, and one left over fills its row. */
export function diningCardHeight(card: DiningCard, { mode, widthPx }: CardLayout): number {
  const views = card.restaurants.map((each) => diningItemView(each, card, mode === 'ask'));
  const innerPx = widthPx - 2 * rulePx;
  const rows = views.slice(0, 1).map((hero) => diningItemHeight(hero, 'hero', innerPx));
  for (let index = 1; index < views.length; index += 2) {
    const pair = views.slice(index, index + 2);
    rows.push(Math.max(...pair.map((view) => diningItemHeight(view, 'compact', innerPx / pair.length))));
  }
  return cardFrameHeight(...rows, FOOTER_PX);
}
