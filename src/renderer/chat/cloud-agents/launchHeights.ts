/** Sizes of the cards in px, for the place that they get before they are there. */
const ROW_PX = 57;
const TITLE_PX = 34;

export const launchGroupHeight = (count: number): number => TITLE_PX + count * ROW_PX;
export const LAUNCH_CARD_PX = ROW_PX;
