import {
  answeredSlotOf,
  isSetupChipKind,
  isSetupSlotAwaiting,
  parseSetupAnswer,
  readTeamSharedSetup,
  type SetupChipKind,
  type TeamSharedSetup,
  teamSharedSetupOf,
} from '../../../../card-formats/teamSharedSetup.ts';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import type { LocalWidgetAnswer } from '../../../client/entries/widgetState.ts';

/** What this window has answered on the chips of one event. */
export type SetupWidgetStates = (kind: SetupChipKind) => LocalWidgetAnswer | undefined;

export type ReadWidgetStates = (entryId: string) => SetupWidgetStates;

export const setupOf = (entry: TranscriptEntry): TeamSharedSetup | null =>
  entry.kind === 'event' ? readTeamSharedSetup(entry.event) : null;

/** The event as the user sees it: an answer counts before the transcript has it. */
export function setupFlowPartsOf(setup: TeamSharedSetup, widgetStates: SetupWidgetStates): TeamSharedSetup {
  const slots = setup.slots.map((slot) => {
    const given = isSetupChipKind(slot.kind) && isSetupSlotAwaiting(slot) && widgetStates(slot.kind);
    const answer = given && given.kind === 'answered' && parseSetupAnswer(given.value);
    return answer ? answeredSlotOf(slot, answer) : slot;
  });
  return teamSharedSetupOf(slots, setup);
}
