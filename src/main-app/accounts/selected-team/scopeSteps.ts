import type { PendingTeam, PickOutcome, ScopeState, SelectedTeamEffect, Step, TeamId } from './scopeState.ts';

export const withObligations = (
  scope: ScopeState,
  obligations: Partial<ScopeState['obligations']>,
): ScopeState => ({
  ...scope,
  obligations: { ...scope.obligations, ...obligations },
});

export const withEffects = (effects: readonly SelectedTeamEffect[], step: Step): Step => ({
  ...step,
  effects: [...effects, ...step.effects],
});

/** Starts what is owed next. The token is that of the effect that begins, if one does. */
export function goOn(scope: ScopeState, token: number): Step {
  const { slot, obligations, selection, pick } = scope;
  if (obligations.mirror && selection.kind === 'resolved') {
    const { teamId } = selection;
    return {
      state: { ...withObligations(scope, { mirror: false }), phase: { kind: 'mirroring', token, teamId } },
      effects: [{ kind: 'resync-host-mirror', token, slot, teamId }],
    };
  }
  if (obligations.reload)
    return {
      state: { ...withObligations(scope, { reload: false }), phase: { kind: 'reloading', token } },
      effects: [{ kind: 'reload', token, slot }],
    };
  if (obligations.resolve)
    return {
      state: {
        ...withObligations(scope, { resolve: false }),
        phase: { kind: 'resolving', token, pickId: pick?.pickId ?? null },
      },
      effects: [{ kind: 'read-facts', token, slot, pickedTeamId: pick?.teamId ?? null }],
    };
  return { state: scope, effects: [] };
}

/** Stores a choice before anybody hears of it. */
export const choose = (scope: ScopeState, pending: PendingTeam, token: number): Step => ({
  state: { ...scope, pending, phase: { kind: 'writing', token } },
  effects: [{ kind: 'write', token, slot: scope.slot, teamId: pending.teamId }],
});

export const announcePending = (scope: ScopeState, token: number): Step =>
  announce(
    { ...scope, notice: scope.pending?.notice ?? null, pending: null },
    { teamId: scope.pending?.teamId ?? null, token, kept: false, reloadAfter: true },
  );

/** For the team that was stored already. */
export function resolveTo(scope: ScopeState, teamId: TeamId, token: number): Step {
  const { notice, lastAnnounced, hostHolds } = scope;
  if (!notice && lastAnnounced === teamId)
    return goOn({ ...scope, selection: { kind: 'resolved', teamId } }, token);
  const kept = lastAnnounced === undefined ? hostHolds === null : lastAnnounced === teamId;
  return announce(scope, { teamId, token, kept, reloadAfter: false });
}

function announce(
  scope: ScopeState,
  {
    teamId,
    token,
    kept,
    reloadAfter,
  }: { teamId: TeamId; token: number; kept: boolean; reloadAfter: boolean },
): Step {
  const { slot, notice: fallback } = scope;
  return {
    state: {
      ...scope,
      selection: { kind: 'resolved', teamId },
      phase: { kind: 'announcing', token, teamId, reloadAfter },
    },
    effects: [{ kind: 'announce', token, slot, snapshot: { selectedTeamId: teamId, fallback }, kept }],
  };
}

/** Tells whoever has picked a team how it went. */
export function settlePick(scope: ScopeState, outcome: PickOutcome): Step {
  const { pick } = scope;
  return {
    state: { ...scope, pick: null },
    effects: pick ? [{ kind: 'settle-pick', pickId: pick.pickId, outcome }] : [],
  };
}

export function goOnAfterPick(scope: ScopeState, outcome: PickOutcome, token: number): Step {
  const { state, effects } = settlePick(scope, outcome);
  return withEffects(effects, goOn(state, token));
}
