import { createByteBudgetLru } from '../../../foundation/byteBudgetLru.ts';
import type { CanvasAssetFacts } from '../../../foundation/frames/canvasFrame.ts';

/** What the frame of a canvas is built from. */
export interface CanvasFrameContent {
  bundleJsonText: string;
  dataJsonText: string;
  assets: Record<string, CanvasAssetFacts>;
}

/** What a second look at a canvas found. `away`: nobody could be asked, so what is known still holds. */
export type CanvasRefresh = { kind: 'ready'; content: CanvasFrameContent } | { kind: 'gone' | 'away' };

export interface CanvasLookup {
  /** What can be shown at once. */
  cached: CanvasFrameContent | null;
  /** An earlier state of the canvas, for when the wanted one can't be had. */
  earlier: CanvasFrameContent | null;
  /** Does nothing once the cache has been cleared. */
  keep(content: CanvasFrameContent): void;
}

export interface CanvasFrameCache {
  /** Gives a canvas as it was, and reads it again in the background for the next time. */
  lookup(
    key: string,
    revision: string | undefined,
    refresh: (signal: AbortSignal) => Promise<CanvasRefresh>,
  ): CanvasLookup;
  clear(): void;
}

interface Entry {
  content: CanvasFrameContent;
  revision: string | undefined;
  isRefreshing: boolean;
}

const BUDGET_BYTES = 32 * 1024 * 1024;

/** Two bytes a character, at most. */
const sizeOf = ({ content }: Entry) => 2 * (content.bundleJsonText.length + content.dataJsonText.length);

export function createCanvasFrameCache(
  reportRefreshFailure: (error: unknown) => void,
  byteBudget = BUDGET_BYTES,
): CanvasFrameCache {
  const entries = createByteBudgetLru<Entry>(byteBudget, sizeOf);
  let life = new AbortController();

  const refreshEntry = async (
    key: string,
    entry: Entry,
    refresh: Parameters<CanvasFrameCache['lookup']>[2],
  ) => {
    const { signal } = life;
    entry.isRefreshing = true;
    const found = await refresh(signal).catch((error: unknown): CanvasRefresh => {
      reportRefreshFailure(error);
      return { kind: 'gone' };
    });
    entry.isRefreshing = false;
    if (signal.aborted || entries.get(key) !== entry) return;
    if (found.kind === 'ready') entries.set(key, { ...entry, content: found.content });
    if (found.kind === 'gone') entries.drop(key);
  };

  return {
    lookup(key, revision, refresh) {
      const { signal } = life;
      const entry = entries.get(key);
      const isCurrent = entry !== undefined && entry.revision === revision;
      if (isCurrent && !entry.isRefreshing) void refreshEntry(key, entry, refresh);
      return {
        cached: isCurrent ? entry.content : null,
        earlier: entry?.content ?? null,
        keep(content) {
          if (!signal.aborted) entries.set(key, { content, revision, isRefreshing: false });
        },
      };
    },
    clear() {
      life.abort();
      life = new AbortController();
      entries.clear();
    },
  };
}
