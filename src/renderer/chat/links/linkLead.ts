/** What a link's mark adds to the width of its label. The styles of `LinkMarkLayout` give it this much. */
export const LINK_LEAD_PX = 18;
