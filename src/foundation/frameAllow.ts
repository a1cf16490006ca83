/**
 * The `allow` of each frame whose content isn't ours, with what it is granted. Any such frame has to have it: without
 * the first rule its scripts can take the focus, and then get what the user types into the app.
 */
export const frameAllow = (...granted: readonly string[]): string =>
  ["focus-without-user-activation 'none'", ...granted].join('; ');

/** The browser's feature without which that rule does nothing. */
export const FOCUS_RULE_FEATURE = 'BlockingFocusWithoutUserActivation';
