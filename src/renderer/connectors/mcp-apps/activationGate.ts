import {
  createFrameTouches,
  type FrameTouch,
  TOUCH_WINDOW_MS,
} from '../../platform/content-frame/frameTouches.ts';

/** The part of the answer to a tool's call that the gate needs. */
export interface ActivationUse {
  usedActivation?: boolean;
  code?: string;
}

/** Lets an app act only right after the user has touched it, and then only a few times. */
export interface McpAppActivationGate {
  /** A new document begins without any touch. */
  documentStarted(): void;
  /** Our script in the document has seen the user act. */
  record(touch: FrameTouch): void;
  isUserActivated(): boolean;
  /** Each touch opens one link: otherwise, an app could fill the user's browser with them. */
  mayOpenLink(): boolean;
  /** Whether the request may say that the user stands behind it. Each touch counts for one request. */
  claim(requestKey: string): boolean;
  /** A claim that the tool didn't need is given back, and the next call of that kind makes none. */
  settle(requestKey: string, wasGranted: boolean, result: ActivationUse | null): void;
}

export interface ActivationGateParts {
  nowMs(): number;
  isUserActive(): boolean;
  /** Known to our script alone. */
  bridgeKey: string;
}

const MOST_CLAIMS = 10;

export function createMcpAppActivationGate(parts: ActivationGateParts): McpAppActivationGate {
  const { nowMs, isUserActive, bridgeKey } = parts;
  const touches = createFrameTouches({ nowMs, isUserActive, key: bridgeKey });
  const barred = new Set<string>();
  const claimed = new Map<string, (() => void)[]>();
  let windowBeganAtMs: number | null = null;
  let claims = 0;

  const resetWindow = () => {
    windowBeganAtMs = null;
    claims = 0;
  };

  return {
    documentStarted: touches.documentStarted,
    record: touches.record,
    isUserActivated: touches.isFresh,
    mayOpenLink: () => touches.take('link') !== null,
    claim(requestKey) {
      if (barred.has(requestKey)) return false;
      if (!touches.isFresh()) {
        resetWindow();
        return false;
      }
      if (windowBeganAtMs !== null && nowMs() - windowBeganAtMs >= TOUCH_WINDOW_MS) resetWindow();
      const giveBack = claims < MOST_CLAIMS && touches.take('tool');
      if (!giveBack) return false;
      claimed.set(requestKey, [...(claimed.get(requestKey) ?? []), giveBack]);
      windowBeganAtMs ??= nowMs();
      claims += 1;
      return true;
    },
    settle(requestKey, wasGranted, result) {
      const wasUsed = result === null || result.usedActivation === true;
      if (result?.code === 'needs_activation') barred.delete(requestKey);
      else if (!wasUsed) barred.add(requestKey);
      if (!wasGranted) return;
      const giveBack = claimed.get(requestKey)?.shift();
      if (wasUsed) return;
      claims = Math.max(0, claims - 1);
      giveBack?.();
    },
  };
}
