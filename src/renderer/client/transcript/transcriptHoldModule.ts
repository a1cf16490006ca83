import { createDebouncePolicy } from '../../../foundation/timing/debounce.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import type { ExperimentsMembers } from '../experiments/experimentsModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import type { SelectionMembers } from '../selection/selectionModule.ts';
import { createTranscriptHoldWithDevHold, type TranscriptHoldWithDevHold } from './transcriptHold.ts';
import type { TranscriptMembers } from './transcriptModule.ts';
import { addressedSessionId } from './viewedSession.ts';

export interface TranscriptHoldMembers {
  transcriptHold: TranscriptHoldWithDevHold;
}

/** A first read mostly lands sooner, and then nothing flashes. */
const HOLD_DELAY_MS = 400;

/** Apart from the transcript's module, since it needs the selection, which needs the transcript. */
export function createTranscriptHoldModule(
  deps: Pick<ModuleDeps, 'clock'> &
    Pick<TranscriptMembers, 'transcript'> &
    Pick<ExperimentsMembers, 'experiments'> &
    Pick<RosterMembers, 'roster'> &
    Pick<SelectionMembers, 'selection'>,
): ClientModule<TranscriptHoldMembers> {
  const { clock, transcript, experiments, roster, selection } = deps;
  const transcriptHold = createTranscriptHoldWithDevHold({
    transcript,
    selection,
    addressedSessionId: (agentId) => addressedSessionId(deps, agentId),
    policy: createDebouncePolicy({ name: 'transcript-hold', delayMs: HOLD_DELAY_MS, clock }),
    watch: [selection.snapshots, roster.snapshots, experiments.snapshots],
  });
  return { members: { transcriptHold }, ports: {}, lifecycle: combineLifecycles(transcriptHold) };
}
