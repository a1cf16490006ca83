/** The answer to a tool's call, as far as the gate goes by it. */
export interface ActivationUse {
  usedActivation?: boolean;
  code?: string;
}

/** Lets an app act only right after the user has touched it, and then only a few times. */
export interface McpAppActivationGate {
  /** A new document begins without any touch. */
  documentStarted(): void;
  /** Our script in the document has seen the user act. */
  record(touch: { key: string; activatedAtMs: number }): void;
  isUserActivated(): boolean;
  /** Each touch opens one link: an app could fill the user's browser with them. */
  mayOpenLink(): boolean;
  /** Whether the request may say that the user stands behind it. */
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

const WINDOW_MS = 5000;
const MOST_CLAIMS = 10;

export function createMcpAppActivationGate(parts: ActivationGateParts): McpAppActivationGate {
  const { nowMs, isUserActive, bridgeKey } = parts;
  const barred = new Set<string>();
  let touchedAtMs: number | null = null;
  let linkedAtMs: number | null = null;
  let windowBeganAtMs: number | null = null;
  let claims = 0;

  const resetWindow = () => {
    windowBeganAtMs = null;
    claims = 0;
  };
  const isUserActivated = () => touchedAtMs !== null && nowMs() - touchedAtMs < WINDOW_MS && isUserActive();

  return {
    documentStarted: () => void (touchedAtMs = null),
    record({ key, activatedAtMs }) {
      if (key !== bridgeKey) return;
      touchedAtMs = Math.max(touchedAtMs ?? -Infinity, Math.min(activatedAtMs, nowMs()));
    },
    isUserActivated,
    mayOpenLink() {
      if (!isUserActivated() || touchedAtMs === linkedAtMs) return false;
      linkedAtMs = touchedAtMs;
      return true;
    },
    claim(requestKey) {
      if (barred.has(requestKey)) return false;
      if (!isUserActivated()) {
        resetWindow();
        return false;
      }
      if (windowBeganAtMs !== null && nowMs() - windowBeganAtMs >= WINDOW_MS) resetWindow();
      if (claims >= MOST_CLAIMS) return false;
      windowBeganAtMs ??= nowMs();
      claims += 1;
      return true;
    },
    settle(requestKey, wasGranted, result) {
      const wasUsed = result === null || result.usedActivation === true;
      if (result?.code === 'needs_activation') barred.delete(requestKey);
      else if (!wasUsed) barred.add(requestKey);
      if (wasGranted && !wasUsed) claims = Math.max(0, claims - 1);
    },
  };
}
