type Stage = 'impression' | 'connect_click';

/** Reports which plugins people see, or press, although their team's administrator blocks them. */
export function createBlockedPluginImpressions(
  report: (counted: { stage: Stage; pluginIds: string[] }) => void,
) {
  const shown = new Set<string>();
  const queued = new Set<string>();

  const flush = () => {
    const pluginIds = [...queued];
    queued.clear();
    if (pluginIds.length > 0) report({ stage: 'impression', pluginIds });
  };
  return {
    /** Counts once. The returned function takes that back, as long as it hasn't been reported. */
    showBlocked(pluginId: string): () => void {
      if (!shown.has(pluginId)) {
        shown.add(pluginId);
        if (queued.size === 0) queueMicrotask(flush);
        queued.add(pluginId);
      }
      return () => {
        if (queued.delete(pluginId)) shown.delete(pluginId);
      };
    },
    reportConnectAttempt: (pluginId: string) => report({ stage: 'connect_click', pluginIds: [pluginId] }),
    reset() {
      shown.clear();
      queued.clear();
    },
  };
}
