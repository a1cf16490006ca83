import type { MessageInitShape } from '@bufbuild/protobuf';
import type { OrvoBotTranscriptCursorSchema } from '../../proto/duzaziru/v1/transcripts_pb.js';
import type { AgentState } from './agentState.ts';
import { newestFirst } from './agentStates.ts';
import { RETAINED_STATES } from './timing.ts';

export type Cursor = MessageInitShape<typeof OrvoBotTranscriptCursorSchema>;

/** The states that the next stream follows. The others have to be listed again once somebody needs them. */
export function chooseFollowed(states: readonly AgentState[]): AgentState[] {
  const known = newestFirst(states.filter((state) => state.isKnown));
  for (const state of known.slice(RETAINED_STATES))
    if (state.counter > 0 || state.rows.size > 0) state.needsRehydrate = true;
  return known.slice(0, RETAINED_STATES);
}

/** From where a stream has to go on, so that nothing is missed and little comes twice. */
export function cursorOf(state: AgentState): Cursor {
  const { agentId, sessionId, generation, streamAckUpdatedSeq } = state;
  const waiting = state.pendingBodies.values().map(({ row }) => row.updatedSeq - 1n);
  const resumeAfter = [streamAckUpdatedSeq, ...waiting].reduce((low, next) => (next < low ? next : low));
  return {
    agentId,
    generation,
    afterUpdatedSeq: state.needsRehydrate ? 0n : resumeAfter,
    ...(sessionId && { sessionId }),
  };
}
