export interface EventLane {
  lane: number;
  /** How many events lie beside each other. */
  laneCount: number;
}

/** Puts events that overlap side by side. The lanes are in the order of the events. */
export function layoutEventLanes(events: readonly { start: number; end: number }[]): EventLane[] {
  const placed: EventLane[] = events.map(() => ({ lane: 0, laneCount: 1 }));
  let cluster: EventLane[] = [];
  let clusterEnd = -Infinity;
  let laneEnds: number[] = [];
  const close = () => {
    for (const event of cluster) event.laneCount = laneEnds.length;
    cluster = [];
    laneEnds = [];
  };
  const order = events.map((_, index) => index).sort((a, b) => events[a]!.start - events[b]!.start);
  for (const index of order) {
    const { start, end } = events[index]!;
    if (start >= clusterEnd) {
      close();
      clusterEnd = -Infinity;
    }
    const free = laneEnds.findIndex((laneEnd) => laneEnd <= start);
    const lane = free < 0 ? laneEnds.length : free;
    laneEnds[lane] = end;
    placed[index]!.lane = lane;
    cluster.push(placed[index]!);
    clusterEnd = Math.max(clusterEnd, end);
  }
  close();
  return placed;
}
