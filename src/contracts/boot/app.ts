/** Also names the folder in which the desktop keeps the app's data. */
export const APP_NAME = 'Orvo Bot';

/** What reports know the app by. */
export const APP_ID = 'orvo-bot-desktop';

/** Set by the build. Sources that run without one are in development. */
declare const IS_PACKAGED_BUILD: boolean | undefined;
export const isPackagedBuild = typeof IS_PACKAGED_BUILD === 'boolean' && IS_PACKAGED_BUILD;
