import type { TeamPickRefusal } from '../../../foundation/model/accounts/teamPickRefusal.ts';
import type { SelectedTeam, TeamFallback } from '../../../contracts/host/teams.ts';
import type { Team, TeamFacts } from './teamResolution.ts';

/** Null for no team. */
export type TeamId = number | null;

/** The effect that is awaited. An answer that names another token has come too late. */
export type Phase =
  | { kind: 'idle' }
  /** `pickId`: the pick for which the facts are read; null for none. */
  | { kind: 'resolving'; token: number; pickId: number | null }
  | { kind: 'writing' | 'reloading'; token: number }
  | { kind: 'announcing'; token: number; teamId: TeamId; reloadAfter: boolean }
  | { kind: 'mirroring'; token: number; teamId: TeamId };

/** A choice that isn't stored and announced yet. */
export interface PendingTeam {
  teamId: TeamId;
  notice: TeamFallback | null;
}

/** The team that the user has asked for. */
export interface TeamPick {
  pickId: number;
  teamId: number;
}

/** The team of one account. */
export interface ScopeState {
  slot: string;
  selection: { kind: 'unresolved' } | { kind: 'resolved'; teamId: TeamId };
  /** What the pages were told last; absent before the first time. */
  lastAnnounced?: TeamId;
  /** The fall back to another team, until the user has acknowledged it. */
  notice: TeamFallback | null;
  /** What the box was told last. */
  hostHolds: TeamId;
  pending: PendingTeam | null;
  pick: TeamPick | null;
  memberships: readonly Team[];
  /** What has to be done once the phase has ended. */
  obligations: { mirror: boolean; reload: boolean; resolve: boolean };
  phase: Phase;
}

export type PickOutcome = 'selected' | TeamPickRefusal['reason'];

/** What the host has to do. An effect with a token is answered by an event that names it. */
export type SelectedTeamEffect =
  | { kind: 'read-facts'; token: number; slot: string; pickedTeamId: number | null }
  | { kind: 'write'; token: number; slot: string; teamId: TeamId }
  | { kind: 'announce'; token: number | null; slot: string; snapshot: SelectedTeam; kept: boolean }
  | { kind: 'resync-host-mirror'; token: number | null; slot: string; teamId: TeamId }
  | { kind: 'reload'; token: number; slot: string }
  | { kind: 'expose-scope-gate'; slot: string }
  | { kind: 'settle-pick'; pickId: number; outcome: PickOutcome };

export type EffectAnswer =
  | { kind: 'facts-read'; token: number; facts: TeamFacts }
  | { kind: 'done'; token: number }
  | { kind: 'failed'; token: number };

export interface Step<State = ScopeState> {
  state: State;
  effects: SelectedTeamEffect[];
}

export const newScope = (slot: string): ScopeState => ({
  slot,
  selection: { kind: 'unresolved' },
  notice: null,
  hostHolds: null,
  pending: null,
  pick: null,
  memberships: [],
  obligations: { mirror: false, reload: false, resolve: false },
  phase: { kind: 'idle' },
});
