/** The height until an app has told its own. */
export const USUAL_HEIGHT_PX = 160;

/** Beyond it an app has to scroll. */
export const MOST_APP_PX = 800;
