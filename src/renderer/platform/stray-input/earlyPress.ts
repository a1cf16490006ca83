/** A user needs about this long to see what has come up, and to hold back a press that is on its way. */
const UNSEEN_MS = 1000;

const places = {
  /** With whatever opens inside of it. */
  dialog: '[data-base-ui-portal]:has(.ui-dialog)',
  'info-pane': '.tamb-info-pane',
};
let latest = { place: places.dialog, cameAtMs: -Infinity };

/**
 * To be called when something comes up that the user hasn't asked for: through a Bot, by a link from outside, or by
 * itself. A press at that moment may be meant for what was there before, so what has come up ignores presses at first.
 * Everything around it still takes them.
 */
export function refuseEarlyPresses(place: keyof typeof places): void {
  latest = { place: places[place], cameAtMs: performance.now() };
}

export const isEarlyPress = ({ target, timeStamp }: Event): boolean =>
  timeStamp - latest.cameAtMs < UNSEEN_MS &&
  target instanceof Element &&
  target.closest(latest.place) !== null;
