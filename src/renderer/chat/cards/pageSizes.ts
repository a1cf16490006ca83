/** How many items of a long list show at first, and come with each "more". */
export const CARD_PAGE_SIZE = 4;

/** The same for the offers of a list of flights. */
export const FLIGHT_PAGE_SIZE = 5;
