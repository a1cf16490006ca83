import type { AgentRow } from '../../client/roster/agentRow.ts';

type Voiced = Pick<AgentRow, 'id' | 'name' | 'voiceId'>;

/** The other Bots that have each voice, so that two of them don't sound alike by accident. */
export const AgentVoiceAssignments = {
  forAgent(agents: Iterable<Voiced>, agentId: string): ReadonlyMap<string, readonly Voiced[]> {
    const others = [...agents].filter(({ id, voiceId }) => id !== agentId && voiceId);
    return Map.groupBy(others, ({ voiceId }) => voiceId ?? '');
  },
};
