export interface FrameTouch {
  key: string;
  activatedAtMs: number;
}

/** The user's touches of a frame's content, as our script there reports them. */
export interface FrameTouches {
  /** A new document begins without any. */
  documentStarted(): void;
  record(touch: FrameTouch): void;
  isFresh(): boolean;
  /**
   * Each touch lets the content do one thing of a kind. Null once that is done, else a function that gives the touch
   * back.
   */
  take(kind: string): (() => void) | null;
}

export interface FrameTouchesParts {
  nowMs(): number;
  isUserActive(): boolean;
  /** Known to our script alone. */
  key: string;
}

export const TOUCH_WINDOW_MS = 5000;

export function createFrameTouches({ nowMs, isUserActive, key }: FrameTouchesParts): FrameTouches {
  let touchedAtMs = -Infinity;
  let used = new Set<string>();
  const isFresh = () => nowMs() - touchedAtMs < TOUCH_WINDOW_MS && isUserActive();
  return {
    documentStarted: () => void (touchedAtMs = -Infinity),
    record(touch) {
      if (touch.key !== key) return;
      touchedAtMs = Math.max(touchedAtMs, Math.min(touch.activatedAtMs, nowMs()));
      used = new Set();
    },
    isFresh,
    take(kind) {
      const ofTouch = used;
      if (!isFresh() || ofTouch.has(kind)) return null;
      ofTouch.add(kind);
      return () => void ofTouch.delete(kind);
    },
  };
}
