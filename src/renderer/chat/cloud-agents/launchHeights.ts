/** Heights of the cards in px, to keep room for them before they have loaded. */
const ROW_PX = 56;
const TITLE_PX = 32;

export const launchGroupHeight = (count: number): number => TITLE_PX + count * ROW_PX;
export const LAUNCH_CARD_PX = ROW_PX + 2;
