export interface LevelHistory {
  /** The oldest first. */
  levels: number[];
  /** How far the next slot has come in, in pixels. */
  offset: number;
}

/** The loudness of the last seconds, which moves on by `speed` pixels a second. */
export function scrollLevelHistory(
  previous: LevelHistory | null,
  of: {
    level: number;
    slotCount: number;
    slotWidth: number;
    speed: number;
    deltaMs: number;
    silence: number;
  },
): LevelHistory {
  const { level, slotCount, slotWidth, speed, deltaMs, silence } = of;
  if (slotCount <= 0 || slotWidth <= 0) return { levels: [], offset: 0 };
  const kept = previous?.levels.slice(-slotCount) ?? [];
  const levels = [...Array<number>(slotCount - kept.length).fill(silence), ...kept];
  const moved = (previous?.offset ?? 0) + (speed * Math.max(0, deltaMs)) / 1000;
  const passed = Math.floor(moved / slotWidth);
  const added = Math.min(passed, slotCount);
  const next = [...levels.slice(added), ...Array<number>(added).fill(level)];
  next[slotCount - 1] = level;
  return { levels: next, offset: moved - passed * slotWidth };
}
