interface OrderedTask {
  status: string;
  updatedAtMs: number;
  pinnedAtMs?: number;
}

/** The threads worth offering: the pinned ones, the earliest first, and the open ones, the newest first. */
export function orderPaletteThreads<Task extends OrderedTask>(
  tasksByAgent: ReadonlyMap<string, readonly Task[]>,
) {
  const all = [...tasksByAgent].flatMap(([agentId, tasks]) => tasks.map((task) => ({ agentId, task })));
  return {
    pinned: all
      .filter(({ task }) => task.pinnedAtMs !== undefined)
      .sort((a, b) => (a.task.pinnedAtMs ?? 0) - (b.task.pinnedAtMs ?? 0)),
    recent: all
      .filter(({ task }) => task.pinnedAtMs === undefined && task.status === 'open')
      .sort((a, b) => b.task.updatedAtMs - a.task.updatedAtMs),
  };
}
