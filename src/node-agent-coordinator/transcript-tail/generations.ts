import type { AgentState } from './agentState.ts';
import type { AgentStates } from './agentStates.ts';

/** 0 is the generation of a transcript that was never cleared, and also stands for one that nobody has told yet. */
export const isOtherGeneration = (state: AgentState, generation: number): boolean =>
  state.generation !== generation && (state.generation !== 0 || state.rows.size > 0);

/** Goes over to another generation. The rows of the one before are gone, also for the pages. */
export function adoptGeneration(states: AgentStates, state: AgentState, generation: number): void {
  if (isOtherGeneration(state, generation)) {
    states.tell(state, [{ type: 'cleared' }]);
    states.beginAnew(state);
    // The pages know of the transcript, so whatever comes now is news to them.
    state.isKnown = true;
  }
  state.generation = generation;
}

/** Whether rows of this generation count. If it is newer than the state's own, a clearing was missed. */
export function acceptGeneration(states: AgentStates, state: AgentState, generation: number): boolean {
  if (generation < state.generation) return generation === 0;
  if (generation > state.generation) adoptGeneration(states, state, generation);
  return true;
}
