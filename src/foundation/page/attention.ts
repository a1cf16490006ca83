import { WINDOW_ATTENTION_EVENT } from '../timing/activity.ts';

/** Hears when the document is shown or hidden, and when its window gains or loses the focus. */
export function listenToAttention(onChange: () => void): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  document.addEventListener('visibilitychange', onChange, { signal });
  document.addEventListener(WINDOW_ATTENTION_EVENT, onChange, { signal });
  window.addEventListener('blur', onChange, { signal });
  window.addEventListener('focus', onChange, { signal });
  return () => listening.abort();
}
