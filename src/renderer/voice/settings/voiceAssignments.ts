import type { AgentRow } from '../../client/roster/agentRow.ts';

type Voiced = Pick<AgentRow, 'id' | 'name' | 'voiceId'>;

/** The other Bots that have each voice, so that two of them don't sound alike by accident. */
export const AgentVoiceAssignments = {
  forAgent(agents: Iterable<Voiced>, agentId: string): ReadonlyMap<string, readonly Voiced[]> {
    const others = [...agents].filter(({ id, voiceId }) => id !== agentId && voiceId);
    return Map.groupBy(others, ({ voiceId }) => voiceId ?? '');
  },
  /** The voices in use, one for each Bot. `pending`: choices that aren't stored yet, by Bot. */
  assignedVoices(
    taken: ReadonlyMap<string, readonly Pick<Voiced, 'id'>[]>,
    pending: ReadonlyMap<string, string>,
  ): string[] {
    const left = new Map(pending);
    const stored = [...taken].flatMap(([voiceId, agents]) =>
      agents.map(({ id }) => {
        left.delete(id);
        return pending.get(id) ?? voiceId;
      }),
    );
    return [...stored, ...left.values()];
  },
};
