/** A Bot's own row, or with a `taskId` one of its threads. */
export interface RowPosition {
  agentId: string;
  taskId: string | null;
}

export interface RowWalk {
  pinnedIds: readonly string[];
  sidebarOrder: readonly string[];
  /** The ids of the threads that the sidebar shows, by Bot. */
  threadRows: ReadonlyMap<string, readonly string[]>;
  current: RowPosition | null;
  direction: 1 | -1;
}

/** One step through the sidebar, round its ends. The threads of pinned Bots follow all of the pins. */
export function nextSidebarRow({
  pinnedIds,
  sidebarOrder,
  threadRows,
  current,
  direction,
}: RowWalk): RowPosition | null {
  const own = (agentId: string): RowPosition => ({ agentId, taskId: null });
  const threadsOf = (agentId: string) =>
    (threadRows.get(agentId) ?? []).map((taskId) => ({ agentId, taskId }));
  const { pinned = [], listed = [] } = Object.groupBy(sidebarOrder.filter(Boolean), (id) =>
    pinnedIds.includes(id) ? 'pinned' : 'listed',
  );
  const walk = [
    ...pinned.map(own),
    ...pinned.flatMap(threadsOf),
    ...listed.flatMap((id) => [own(id), ...threadsOf(id)]),
  ];

  const indexOf = (taskId: string | null) =>
    walk.findIndex((position) => position.agentId === current?.agentId && position.taskId === taskId);
  const exact = indexOf(current?.taskId ?? null);
  const index = exact >= 0 ? exact : indexOf(null);
  if (index < 0) return walk.at(direction === 1 ? 0 : -1) ?? null;
  return walk.length === 1 ? null : (walk.at((index + direction) % walk.length) ?? null);
}
