/** How many a Bot may have. */
export const MAX_BOT_SKILLS = 250;

/** How many characters one may have. */
export const LONGEST_SKILL = 256_000;
