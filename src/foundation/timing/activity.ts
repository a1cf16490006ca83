import type { Handle } from '../clock.ts';

/** How much attention the user's window has. */
export type Activity = 'focused' | 'unfocused' | 'hidden';

/**
 * Sent to the document when its window has gained or lost the focus. While the focus lies in a frame, the browser
 * sends the page no event of its own.
 */
export const WINDOW_ATTENTION_EVENT = 'tamb-window-attention';

export interface ActivitySource {
  read(): Activity;
  subscribe(listener: (activity: Activity) => void): Handle;
}

export const alwaysFocused: ActivitySource = {
  read: () => 'focused',
  subscribe: () => ({ dispose() {} }),
};
