import type { ModuleDeps } from '../clientModule.ts';

/** What a page remembers of a visualization that has scrolled out of sight, and with that lost its frame. */
export interface SeenVisualization {
  contentHeightPx?: number;
  /** What it has saved itself, in JSON. */
  state?: string;
}

export function createVisualizationsStore({ desktop }: Pick<ModuleDeps, 'desktop'>) {
  const seen = new Map<string, SeenVisualization>();
  return {
    /** Gives the address for one frame. */
    stage: async (html: string) => (await desktop.stageVisualizationDocument({ html })).frameUrl,
    /** By the entry that shows it. */
    recall: (entryId: string): SeenVisualization => seen.get(entryId) ?? {},
    remember: (entryId: string, news: SeenVisualization) =>
      void seen.set(entryId, { ...seen.get(entryId), ...news }),
    reset: () => seen.clear(),
  };
}
