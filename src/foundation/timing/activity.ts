import type { Handle } from '../clock.ts';

/** How much attention the user's window has. */
export type Activity = 'focused' | 'unfocused' | 'hidden';

export interface ActivitySource {
  read(): Activity;
  subscribe(listener: (activity: Activity) => void): Handle;
}

export const alwaysFocused: ActivitySource = {
  read: () => 'focused',
  subscribe: () => ({ dispose() {} }),
};
