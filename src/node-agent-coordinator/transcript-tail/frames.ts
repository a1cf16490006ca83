import { errorMessage } from '../../foundation/errors/errorText.ts';
import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import type { OrvoBotTranscriptWatchFrame } from '../../proto/duzaziru/v1/transcripts_pb.js';
import type { AgentState } from './agentState.ts';
import { transcriptKey } from './agentStates.ts';
import { adoptGeneration } from './generations.ts';
import type { RowsBatches } from './rowsBatch.ts';
import type { TailWork } from './tailWork.ts';

type Frame = OrvoBotTranscriptWatchFrame['frame'];

/** Passes each frame of the watch stream to whatever handles it. The next frame waits until this one is done. */
export function createFrameDispatch(deps: {
  work: TailWork;
  batches: RowsBatches;
  /** Takes all frames that aren't about transcripts. */
  takeOther(frame: Frame): void;
}): (frame: Frame, signal: AbortSignal) => Promise<void> {
  const { work, batches, takeOther } = deps;
  const { states, queue } = work;

  const withState = async (
    of: { agentId: string; sessionId: string },
    signal: AbortSignal,
    change: (state: AgentState) => void,
  ) => {
    const agentId = parseAgentId(of.agentId);
    if (agentId === null) return;
    await queue.run(transcriptKey(agentId, of.sessionId), async () => {
      if (signal.aborted || !work.serves(agentId)) return;
      const state = states.lookUp(agentId, of.sessionId);
      change(state);
      await batches.settle(state, signal);
    });
  };

  return async (frame, signal) => {
    switch (frame.case) {
      case 'rows': {
        const agentId = parseAgentId(frame.value.agentId);
        if (agentId === null) return;
        const batch = { ...frame.value, agentId };
        return queue.run(transcriptKey(agentId, batch.sessionId), () => batches.apply(batch, signal));
      }
      case 'cleared':
        return withState(frame.value, signal, (state) =>
          adoptGeneration(states, state, frame.value.newGeneration),
        );
      case 'cursorTooOld':
        return withState(frame.value, signal, (state) => {
          adoptGeneration(states, state, frame.value.generation);
          state.needsRehydrate = true;
        });
      default:
        try {
          takeOther(frame);
        } catch (error) {
          work.log(`server transcript frame ${frame.case} failed: ${errorMessage(error)}`);
        }
    }
  };
}
