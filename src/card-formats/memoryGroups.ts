/** Memories that a Bot proposes for the team. The one at a position belongs to the theme at that position. */
export interface MemoryProposal {
  themes?: readonly string[];
  toTeam?: readonly string[];
}

const normalised = (text: string) => text.replace(/\s+/g, ' ').trim();

/** The proposed memories by theme. Those without one come last, under the empty name. */
export function groupMemoriesByTheme<Memory extends { text: string }>(
  { themes = [], toTeam = [] }: MemoryProposal,
  memories: readonly Memory[],
): { name: string; memories: Memory[] }[] {
  // Reversed, so that the first of equal texts wins.
  const themeOf = new Map(
    toTeam.map((text, index) => [normalised(text), themes[index] ?? ''] as const).toReversed(),
  );
  const byTheme = Map.groupBy(memories, ({ text }) => themeOf.get(normalised(text)));
  return [...new Set(themes.filter(Boolean)), ''].flatMap((name) => {
    const group = byTheme.get(name);
    return group ? { name, memories: group } : [];
  });
}
