export interface ActivationGate {
  /** False for a press that only brought the window to the front: it selects nothing and closes nothing. */
  allows(): boolean;
  /** Listens until the returned function is called. */
  watch(page: Document): () => void;
}

/** The window gets the focus and the press in one gesture, in either order. */
const sameGestureMs = 50;

export function createActivationGate(): ActivationGate {
  let focusedAt = Number.NEGATIVE_INFINITY;
  let isWaking = false;
  return {
    allows: () => !isWaking,
    watch(page) {
      const listening = new AbortController();
      const options = { capture: true, signal: listening.signal };
      page.defaultView?.addEventListener(
        'focus',
        ({ target, currentTarget, timeStamp }) => {
          if (target === currentTarget) focusedAt = timeStamp;
        },
        options,
      );
      page.addEventListener(
        'pointerdown',
        ({ timeStamp }) => {
          isWaking = !page.hasFocus() || timeStamp - focusedAt < sameGestureMs;
        },
        options,
      );
      page.addEventListener(
        'keydown',
        () => {
          isWaking = false;
        },
        options,
      );
      return () => {
        isWaking = false;
        listening.abort();
      };
    },
  };
}
