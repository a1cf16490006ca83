/** Nobody sees what has come, and keeps back a press that is on its way, in much less. */
const UNSEEN_MS = 1000;

const places = {
  /** With whatever opens inside of it. */
  dialog: '[data-base-ui-portal]:has(.ui-dialog)',
  'info-pane': '.tamb-info-pane',
};
let latest = { place: places.dialog, cameAtMs: -Infinity };

/**
 * To be called as something comes up that the user hasn't asked for: by a Bot's doing, by a link from outside, or by
 * itself. Whoever presses then may mean what was there before, so it takes no press at first. All around it answers.
 */
export function holdPresses(place: keyof typeof places): void {
  latest = { place: places[place], cameAtMs: performance.now() };
}

export const isUnseen = ({ target, timeStamp }: Event): boolean =>
  timeStamp - latest.cameAtMs < UNSEEN_MS &&
  target instanceof Element &&
  target.closest(latest.place) !== null;
