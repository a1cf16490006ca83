import { errorMessage } from '../../foundation/errors/errorText.ts';
import { type AgentState, applyListing, entryOfRow } from './agentState.ts';
import { isDisabledRefusal } from './backendFailures.ts';
import { adoptGeneration } from './generations.ts';
import { isOpen, type TailWork } from './tailWork.ts';

const LISTED_ROWS = 60;

/** Lists a transcript again when it can't be kept up row by row. False when that has to be tried again. */
export async function rehydrate(work: TailWork, state: AgentState, signal: AbortSignal): Promise<boolean> {
  const { backend, states, log } = work;
  const { agentId, sessionId } = state;
  try {
    const { entries, generation } = await backend.list({ agentId, sessionId, limit: LISTED_ROWS }, signal);
    const bodies = await work.resolveBodies({ agentId, sessionId, generation }, entries, signal);
    if (!isOpen(work, state, signal)) return false;

    const lastShown = { id: state.rows.get(state.maxLiveSeq)?.id, seq: Number(state.maxLiveSeq) };
    const isCleared = generation !== 0 && generation !== state.generation;
    if (isCleared) adoptGeneration(states, state, generation);
    states.beginAnew(state);
    applyListing(state, entries.toReversed(), bodies);

    // Any change will do: it is the first of a new epoch, and so makes the pages read the transcript again.
    const newest = entries
      .values()
      .map((row) => entryOfRow(row, bodies.get(row.seq) ?? new Uint8Array()))
      .find((entry) => entry !== null);
    if (newest) states.tell(state, [{ type: 'updated', entry: newest, replay: true }]);
    else if (lastShown.id && !isCleared)
      states.tell(state, [{ type: 'removed', id: lastShown.id, seq: lastShown.seq }]);
    return true;
  } catch (error) {
    if (isDisabledRefusal(error)) throw error;
    if (isOpen(work, state, signal))
      log(`server transcript re-list for ${agentId} failed: ${errorMessage(error)}`);
    return false;
  }
}
