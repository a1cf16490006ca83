import { isHiddenEntry } from '../../../../card-formats/hiddenEntries.ts';
import {
  currentStepOf,
  parseSetupChipId,
  setupLineId,
  slotOf,
} from '../../../../card-formats/teamSharedSetup.ts';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { roleClassOf } from '../entryTraits.ts';
import { type ReadWidgetStates, setupFlowPartsOf, setupOf } from './seenStatuses.ts';

type Entries = readonly TranscriptEntry[];

export interface PacingFlags {
  /** The id of the row that is revealed next. */
  heldHead: string | null;
  /** The row before it is a line of the Bot's too. */
  hasBurstShownLine: boolean;
  isAwaitingRowAfterAnswer: boolean;
  isPluginsPicking: boolean;
}

export type SetupFlow = PacingFlags &
  (
    | { flow: 'none' | 'team-setup' }
    | { flow: 'team-copy'; isAwaitingOpener: boolean; isAutomationsTapPending: boolean }
  );

/** Reads the conversation's newest setup. */
export function setupFlowOf(
  entries: Entries,
  flags: PacingFlags,
  readWidgetStates: ReadWidgetStates,
): SetupFlow {
  const entry = entries.findLast(setupOf);
  const setup = entry && setupOf(entry);
  if (!setup) return { ...flags, flow: 'none' };
  if (setup.setup) return { ...flags, flow: 'team-setup' };
  const step = currentStepOf(setup);
  const openerId = setupLineId(entry.id, 'opener');
  return {
    ...flags,
    flow: 'team-copy',
    isAwaitingOpener: !!step && setup.sequential === true && !entries.some(({ id }) => id === openerId),
    isAutomationsTapPending:
      step?.kind === 'automations' && readWidgetStates(entry.id)(step.kind) !== undefined,
  };
}

const SETUP_EVENTS = ['team-shared', 'team-bot-publish'];

const isVisibleRow = (row: TranscriptEntry) =>
  !isHiddenEntry(row) && (row.kind !== 'event' || SETUP_EVENTS.includes(row.event.type));

const isPublishPending = (row: TranscriptEntry) =>
  row.kind === 'event' && row.event.type === 'team-bot-publish' && row.event.status === 'pending';

/** The last row, if the conversation waits for the user there. `rows` have their chips. */
export function awaitedSetupEntryOf(
  rows: Entries,
  readWidgetStates: ReadWidgetStates,
  waitsOnUser: (row: TranscriptEntry) => boolean,
): string | null {
  const last = rows.findLast(isVisibleRow);
  if (!last) return null;
  if (waitsOnUser(last)) return last.id;
  // The user has written, and the Bot hasn't answered yet.
  const lastSpeaker = rows.map(roleClassOf).findLast((role) => role !== 'other');
  if (lastSpeaker === 'user' || last.kind !== 'event') return null;
  if (last.event.type === 'team-bot-publish') return rows.some(isPublishPending) ? last.id : null;
  const [chip, setup] = [parseSetupChipId(last.id), setupOf(last)];
  if (!chip || !setup) return null;
  const seen = setupFlowPartsOf(setup, readWidgetStates(chip.entryId));
  return slotOf(seen, chip.kind)?.status === 'proposed' ? last.id : null;
}
