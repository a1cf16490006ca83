import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { useEffect, useMemo, useState } from 'react';
import { currentStepOf, setupChipId, setupLineId } from '../../../../card-formats/teamSharedSetup.ts';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { isPendingRequest } from '../../../client/entries/targetedAsk.ts';
import type { TranscriptSnapshot } from '../../../client/transcript/snapshot.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { withServiceTime } from '../../../platform/timing/serviceClock.ts';
import { roleClassOf } from '../entryTraits.ts';
import { heldRowsOf, type PacingInputs, type PacingState } from './heldRows.ts';
import { type ReadWidgetStates, setupOf } from './seenStatuses.ts';
import { awaitedSetupEntryOf, type SetupFlow, setupFlowOf } from './setupFlow.ts';
import { spliceSetupChips } from './spliceChips.ts';

type Entries = readonly TranscriptEntry[];

/** Pause between two lines that have come at once. */
const BEAT_MS = 700;
/** An older setup is there at once when its conversation opens. */
const OPENING_MS = 5000;

export interface SetupRows {
  entries: Entries;
  flow: SetupFlow;
  /** The row at which the conversation waits for the user. */
  awaitedId: string | null;
  /** The chip of the step that the Bot waits on, wherever it stands. */
  waitingChip: TranscriptEntry | undefined;
}

interface SetupRowsOptions {
  agentId: string;
  planeKey: string;
  snapshot: Pick<TranscriptSnapshot, 'entries' | 'hasTeamSetupRows'>;
  isPacing: boolean;
}

function createPacer() {
  let state: PacingState | null = null;
  return {
    hold(rows: Entries, planeKey: string, inputs: PacingInputs<TranscriptEntry>) {
      state = {
        planeKey,
        held: heldRowsOf(rows, state, planeKey, inputs),
        seen: new Set(rows.map(({ id }) => id)),
      };
      return state.held;
    },
    release(id: string) {
      state &&= { ...state, held: state.held.difference(new Set([id])) };
    },
  };
}

/** The conversation with its setup chips, as far as it is revealed. Null without a setup. */
export function useSetupRows(options: SetupRowsOptions): SetupRows | null {
  const { agentId, planeKey, snapshot, isPacing } = options;
  const { entries, hasTeamSetupRows } = snapshot;
  const { localAnswers, clock, roster } = useClient();
  const event = hasTeamSetupRows ? entries.findLast(setupOf) : undefined;
  const revision = useStoreSelector(localAnswers.revisions, (count) => (event ? count : 0));
  const isRunning = useStoreSelector(
    roster.snapshots,
    ({ agentsById }) => !!event && agentsById.get(agentId)?.isRunning === true,
  );
  const [pacer] = useState(createPacer);
  const [beat, setBeat] = useState(0);

  const rows = useMemo((): SetupRows | null => {
    const setup = event && setupOf(event);
    if (!setup) return null;
    const readWidgetStates: ReadWidgetStates = (entryId) => (kind) =>
      localAnswers.get('widget', { agentId, entryId: setupChipId(entryId, kind) });
    const isLine = (row: TranscriptEntry | undefined) =>
      row?.id.startsWith(setupLineId(event.id, '')) === true;
    const spliced = spliceSetupChips(entries, readWidgetStates, isRunning);
    const held = pacer.hold(spliced, planeKey, {
      isPacing,
      isOpeningHeld: withServiceTime(clock).now() - (event.timestampMs ?? 0) < OPENING_MS,
      isPaced: isLine,
      isReady: (row) => row.kind !== 'send-message' || row.streaming !== true,
      isOwnRow: (row) => roleClassOf(row) === 'user',
    });
    const shown = held.size === 0 ? spliced : spliced.filter(({ id }) => !held.has(id));
    const step = currentStepOf(setup);
    const flags = {
      heldHead: spliced[shown.length]?.id ?? null,
      hasBurstShownLine: isLine(shown.at(-1)),
      isAwaitingRowAfterAnswer: !!step && readWidgetStates(event.id)(step.kind) !== undefined,
      isPluginsPicking: step?.status === 'proposing',
    };
    const waitsOnUser = (row: TranscriptEntry) => row.kind === 'send-message' && isPendingRequest(row);
    const waitingId = step && !flags.isAwaitingRowAfterAnswer && setupChipId(event.id, step.kind);
    return {
      entries: shown,
      waitingChip: shown.findLast(({ id }) => id === waitingId),
      flow: setupFlowOf(entries, flags, readWidgetStates),
      awaitedId: awaitedSetupEntryOf(shown, readWidgetStates, waitsOnUser),
    };
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- `revision` and `beat` tell that the answers or the pacer have changed
  }, [event, entries, agentId, planeKey, isPacing, isRunning, localAnswers, clock, pacer, revision, beat]);

  const head = rows?.flow.heldHead ?? null;
  useEffect(() => {
    if (head === null) return;
    const timer = createDelayPolicy({ name: 'setup-row-beat', delayMs: BEAT_MS, clock }).arm(() => {
      pacer.release(head);
      setBeat((count) => count + 1);
    });
    return () => timer.dispose();
  }, [head, clock, pacer]);
  return rows;
}
