import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import type { AgentRow } from './agentRow.ts';
import type { BoxRosterView } from './boxRoster.ts';
import type { FoldedRows } from './publishRoster.ts';
import type { ServerRosterView } from './serverRoster.ts';
import type { TeamListView } from './teamList.ts';

export interface RosterList {
  /** The Bot that was opened last, on any device. */
  selectedId: string | null;
  /** In roster order, the hidden ones too. A row that didn't change stays the same object. */
  rows: readonly AgentRow[];
}

export type RosterLoadState = 'loading' | 'ready' | 'failed';

export interface RosterSnapshot {
  agents: RosterList;
  agentsById: ReadonlyMap<string, AgentRow>;
  /** The box has told of all its Bots. */
  hasCompleteRoster: boolean;
  hasCompleteTemporalRoster: boolean;
  /** Box, server and team list have each answered or failed. */
  hasSettledSources: boolean;
  /** Some rows are still those of the last run. They may show while `loadState` is `loading` or `failed`. */
  isShowingRestoredRoster: boolean;
  loadState: RosterLoadState;
  teamAgentsLoadState: RosterLoadState;
  /** Why the server's roster couldn't be read. */
  failure: ClientFailure | null;
  failureDetail: string | null;
  boxFailure: ClientFailure | null;
  isResyncing: boolean;
  isFetching: boolean;
  isBoxFetching: boolean;
  /** Rises with each whole roster that box or server gave. */
  confirmedFetches: number;
}

export const EMPTY_ROSTER: RosterSnapshot = {
  agents: { selectedId: null, rows: [] },
  agentsById: new Map(),
  hasCompleteRoster: false,
  hasCompleteTemporalRoster: false,
  hasSettledSources: false,
  isShowingRestoredRoster: false,
  loadState: 'loading',
  teamAgentsLoadState: 'loading',
  failure: null,
  failureDetail: null,
  boxFailure: null,
  isResyncing: false,
  isFetching: false,
  isBoxFetching: false,
  confirmedFetches: 0,
};

export interface SourceViews {
  box: BoxRosterView;
  server: ServerRosterView;
  team: TeamListView;
}

export function rosterSnapshotOf(
  { rows, agentsById, hasRestoredRows }: FoldedRows,
  { box, server, team }: SourceViews,
  confirmedFetches: number,
): RosterSnapshot {
  const { listing, error } = server;
  const hasServerAnswered = listing.kind === 'listed' || listing.kind === 'disabled';
  // A user whose Bots all run on the server doesn't wait for their box.
  const isBoxKnown = box.isComplete || (listing.kind === 'listed' && listing.boxAgentCount === 0);
  const boxState = loadStateOf(isBoxKnown, box.failure);
  const serverState = loadStateOf(hasServerAnswered, error);
  const teamAgentsLoadState = loadStateOf(team.listing !== null, team.failure);
  return {
    agents: { selectedId: box.selectedId, rows },
    agentsById,
    hasCompleteRoster: box.isComplete,
    hasCompleteTemporalRoster: hasServerAnswered,
    hasSettledSources: ![boxState, serverState, teamAgentsLoadState].includes('loading'),
    isShowingRestoredRoster: hasRestoredRows,
    // "No Bots" is true only once the server has said so too.
    loadState: isBoxKnown && rows.length === 0 ? serverState : boxState,
    teamAgentsLoadState,
    failure: error?.failure ?? null,
    failureDetail: error?.message ?? null,
    boxFailure: box.failure,
    isResyncing: box.isResyncing,
    isFetching: box.isFetching || server.isFetching || team.isFetching,
    isBoxFetching: box.isFetching,
    confirmedFetches,
  };
}

function loadStateOf(hasAnswered: boolean, failure: object | null): RosterLoadState {
  if (hasAnswered) return 'ready';
  return failure ? 'failed' : 'loading';
}
