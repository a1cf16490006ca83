/** The service refuses longer names. */
export const MAX_BOT_NAME_LENGTH = 80;

/** The name of a Bot that belongs to a team. */
export const MAX_TEAMMATE_NAME_LENGTH = 255;

/** A stored name of this length may have been cut. */
export const MAX_GROUP_NAME_LENGTH = 80;
