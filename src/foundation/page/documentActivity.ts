import type { Activity, ActivitySource } from '../timing/activity.ts';
import { listenToAttention } from './attention.ts';

/** How much attention the document has. Where there is no document, always all of it. */
export function createDocumentActivitySource(): ActivitySource {
  const listeners = new Set<{ tell: (activity: Activity) => void }>();
  let last: Activity = 'focused';
  let stopListening: (() => void) | null = null;

  const onAttention = () => {
    const activity = readActivity();
    if (activity === last) return;
    last = activity;
    for (const listener of [...listeners]) listener.tell(activity);
  };

  return {
    read: readActivity,
    subscribe(tell) {
      if (typeof document === 'undefined') return { dispose() {} };
      const listener = { tell };
      listeners.add(listener);
      last = readActivity();
      stopListening ??= listenToAttention(onAttention);
      return {
        dispose() {
          if (!listeners.delete(listener) || listeners.size > 0) return;
          stopListening?.();
          stopListening = null;
        },
      };
    },
  };
}

/** Calls whenever the user comes back to the window, also when the focus goes to a frame in it. */
export const listenToReturns = (onReturn: () => void): (() => void) =>
  createDocumentActivitySource().subscribe((activity) => {
    if (activity === 'focused') onReturn();
  }).dispose;

function readActivity(): Activity {
  if (typeof document === 'undefined') return 'focused';
  if (document.hidden) return 'hidden';
  return document.hasFocus() ? 'focused' : 'unfocused';
}
