import { sumOf } from '../../../../../foundation/sumOf.ts';

/** The heights of the card kit's parts, in px, as `cards/kit/cardFrame.css` draws them. */
export const cardMeasures = {
  /** Between the lead and a card, between cards, and above a follow-up bar. */
  gapPx: 12,
  /** Distance from a card's edge to its text, on each side. */
  insetPx: 16,
  rulePx: 1,
  headerPx: 46,
  headerWithSubtitlePx: 62,
  /** A line of `body1` or `body2`. */
  linePx: 18,
  /** A line of `label`. */
  smallLinePx: 16,
  /** `CardFooter`. */
  footerPx: 52,
  /** `CardFollowUpBar`, with the gap above it. */
  followUpPx: 40,
  /** `CardPicture` at the head of a row. */
  thumbnailPx: 56,
} as const;

const { rulePx, linePx, smallLinePx, insetPx } = cardMeasures;
const ROW_PADDING_PX = 20;
const SECTION_PADDING_PX = 24;
const SECTION_GAP_PX = 8;
const TILE_PX = 28;

/** Parts one under the other. One of height 0 is absent, and takes no gap. */
export function stackedHeight(partsPx: readonly number[], gapPx: number): number {
  const shown = partsPx.filter((px) => px > 0);
  return sumOf(shown) + Math.max(0, shown.length - 1) * gapPx;
}

/** `CardFrame` around these parts. Each row of a `CardRows` counts as a part. */
export const cardFrameHeight = (...partsPx: number[]): number => stackedHeight(partsPx, rulePx) + 2 * rulePx;

/** `CardRow` with so many lines under its title. */
export const cardRowHeight = (lines: number, leadingPx = TILE_PX): number =>
  ROW_PADDING_PX + Math.max(leadingPx, linePx + lines * smallLinePx);

/** `CardSection` around children of these heights. */
export const cardSectionHeight = (...childrenPx: number[]): number =>
  SECTION_PADDING_PX + stackedHeight(childrenPx, SECTION_GAP_PX);

/** The mean width of a character of a card's text. */
const CHARACTER_PX = 6;

/** How many characters fit between the insets of a card of this width. */
export const charactersPerLine = (widthPx: number): number =>
  Math.max(1, Math.floor((widthPx - 2 * (insetPx + rulePx)) / CHARACTER_PX));
