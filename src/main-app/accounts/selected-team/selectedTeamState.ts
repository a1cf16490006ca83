import { unreachable } from '../../../foundation/errors/unreachable.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { TeamFallback } from '../../../contracts/host/teams.ts';
import { reduceAnswer } from './scopeAnswers.ts';
import {
  type EffectAnswer,
  newScope,
  type ScopeState,
  type SelectedTeamEffect,
  type Step,
  type TeamPick,
} from './scopeState.ts';
import { goOn, withObligations, settlePick, withEffects } from './scopeSteps.ts';

export type SelectedTeamState = { kind: 'signed-out' } | { kind: 'active'; scope: ScopeState };

type ScopeEvent =
  | { kind: 'resolve-requested' }
  /** The box may have forgotten the team, or be another box. */
  | { kind: 'mirror-requested' }
  | { kind: 'team-picked'; pick: TeamPick }
  | { kind: 'fallback-acknowledged'; notice: TeamFallback }
  | EffectAnswer;

export type SelectedTeamEvent = { kind: 'slot-changed'; slot: string | null } | ScopeEvent;

/** `token` is a new one for each event: no event begins more than one effect that is answered. */
export function selectedTeamReducer(
  state: SelectedTeamState,
  event: SelectedTeamEvent,
  token: number,
): Step<SelectedTeamState> {
  const scope = state.kind === 'active' ? state.scope : null;
  if (event.kind !== 'slot-changed')
    return scope ? activeStep(reduceScope(scope, event, token)) : { state, effects: refusalOf(event) };

  const { slot } = event;
  const departure = scope && scope.slot !== slot ? departureOf(scope) : [];
  if (slot === null) return { state: { kind: 'signed-out' }, effects: departure };
  const next = scope?.slot === slot ? scope : newScope(slot);
  return activeStep(withEffects(departure, reduceScope(next, { kind: 'resolve-requested' }, token)));
}

const activeStep = ({ state: scope, effects }: Step): Step<SelectedTeamState> => ({
  state: { kind: 'active', scope },
  effects,
});

const refusalOf = (event: ScopeEvent): SelectedTeamEffect[] =>
  event.kind === 'team-picked'
    ? [{ kind: 'settle-pick', pickId: event.pick.pickId, outcome: 'departed' }]
    : [];

/** Pages and box must not go on with a team of the account that leaves. */
function departureOf(scope: ScopeState): SelectedTeamEffect[] {
  const { slot, hostHolds, phase, lastAnnounced } = scope;
  const leaving = { token: null, slot };
  return [
    ...settlePick(scope, 'departed').effects,
    ...(hostHolds !== null || phase.kind === 'mirroring'
      ? [{ kind: 'resync-host-mirror' as const, ...leaving, teamId: null }]
      : []),
    ...(lastAnnounced === undefined
      ? []
      : [
          {
            kind: 'announce' as const,
            ...leaving,
            snapshot: { selectedTeamId: null, fallback: null },
            kept: false,
          },
        ]),
  ];
}

function reduceScope(scope: ScopeState, event: ScopeEvent, token: number): Step {
  const goOnWhenIdle = (changed: ScopeState): Step =>
    changed.phase.kind === 'idle' ? goOn(changed, token) : { state: changed, effects: [] };

  switch (event.kind) {
    case 'resolve-requested':
      return goOnWhenIdle(withObligations(scope, { resolve: true }));
    case 'mirror-requested':
      return goOnWhenIdle(withObligations(scope, { mirror: true }));
    case 'team-picked': {
      const { state, effects } = settlePick(scope, 'superseded');
      return withEffects(
        effects,
        goOnWhenIdle(withObligations({ ...state, pick: event.pick }, { resolve: true })),
      );
    }
    case 'fallback-acknowledged': {
      const isCurrent = structuralEquals(scope.notice, event.notice);
      return { state: isCurrent ? { ...scope, notice: null } : scope, effects: [] };
    }
    case 'facts-read':
    case 'done':
    case 'failed': {
      const { phase } = scope;
      const isAwaited = phase.kind !== 'idle' && phase.token === event.token;
      return isAwaited
        ? reduceAnswer({ ...scope, phase: { kind: 'idle' } }, { phase, answer: event, token })
        : { state: scope, effects: [] };
    }
    default:
      return unreachable(event);
  }
}
