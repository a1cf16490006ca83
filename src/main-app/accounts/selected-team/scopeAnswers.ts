import { unreachable } from '../../../foundation/errors/unreachable.ts';
import { accountScopeOfPrincipal } from '../../../foundation/model/accounts/accountScope.ts';
import type { EffectAnswer, Phase, ScopeState, Step, TeamPick } from './scopeState.ts';
import {
  announcePending,
  choose,
  goOn,
  goOnAfterPick,
  withObligations,
  resolveTo,
  withEffects,
} from './scopeSteps.ts';
import { fallbackNotice, resolveStoredTeam, type Team, type TeamFacts } from './teamResolution.ts';

/** What follows from the answer to the phase that has just ended. */
export function reduceAnswer(
  scope: ScopeState,
  { phase, answer, token }: { phase: Phase; answer: EffectAnswer; token: number },
): Step {
  const isDone = answer.kind !== 'failed';
  switch (phase.kind) {
    case 'resolving': {
      const { pickId } = phase;
      const { pick } = scope;
      // What was read before the user picked a team says nothing about that team. The pick still needs a reading of its
      // own.
      const isPickNewer = pick !== null && pick.pickId !== pickId;
      if (isPickNewer && (answer.kind !== 'facts-read' || pickId !== null)) return goOn(scope, token);
      return answer.kind === 'facts-read'
        ? decide(scope, { facts: answer.facts, pick: isPickNewer ? null : pick, token })
        : goOnAfterPick(scope, 'failed', token);
    }
    case 'writing':
      return isDone
        ? announcePending(scope, token)
        : goOnAfterPick({ ...scope, pending: null }, 'failed', token);
    case 'announcing': {
      const { teamId, reloadAfter } = phase;
      const { hostHolds, obligations, pick } = scope;
      const announced = withObligations(
        { ...scope, lastAnnounced: teamId },
        { mirror: obligations.mirror || hostHolds !== teamId, reload: obligations.reload || reloadAfter },
      );
      return pick?.teamId === teamId ? goOnAfterPick(announced, 'selected', token) : goOn(announced, token);
    }
    case 'mirroring':
      return goOn(isDone ? { ...scope, hostHolds: phase.teamId } : scope, token);
    case 'reloading':
    case 'idle':
      return goOn(scope, token);
    default:
      return unreachable(phase);
  }
}

function decide(
  before: ScopeState,
  { facts, pick, token }: { facts: TeamFacts; pick: TeamPick | null; token: number },
): Step {
  const { slot, pending } = before;
  // Another account is signing in, and its arrival follows.
  if (facts.tokenScope !== accountScopeOfPrincipal({ principal: slot }))
    return goOnAfterPick(before, 'departed', token);
  const scope = { ...before, memberships: facts.memberships };
  if (pick) return decidePick(scope, { pick, facts, token });

  const resolution = resolveStoredTeam(facts);
  switch (resolution.kind) {
    case 'no-selection': {
      const { candidates, scopeGate } = facts;
      const [first] = candidates;
      const step =
        scopeGate === 'on' && first
          ? choose(scope, { teamId: first.id, notice: null }, token)
          : resolveTo(scope, null, token);
      const isExposed = candidates.length > 1 && scopeGate !== 'unread';
      return isExposed ? withEffects([{ kind: 'expose-scope-gate', slot }], step) : step;
    }
    case 'kept': {
      const { id } = resolution.team;
      return pending?.teamId === id ? announcePending(scope, token) : resolveTo(scope, id, token);
    }
    case 'fell-back':
    case 'cleared': {
      // Only the earlier list may still have the lost team.
      const notice = fallbackNotice(resolution, before.memberships);
      return choose(scope, { teamId: notice.toTeam?.id ?? null, notice }, token);
    }
    default:
      return unreachable(resolution);
  }
}

function decidePick(
  scope: ScopeState,
  { pick, facts, token }: { pick: TeamPick; facts: TeamFacts; token: number },
): Step {
  const { teamId } = pick;
  const isAmong = (teams: readonly Team[]) => teams.some(({ id }) => id === teamId);
  if (!isAmong(facts.memberships)) return goOnAfterPick(scope, 'not-a-member', token);
  if (!isAmong(facts.candidates)) return goOnAfterPick(scope, 'closed', token);
  return facts.storedTeamId === teamId && scope.lastAnnounced === teamId
    ? goOnAfterPick(scope, 'selected', token)
    : choose(scope, { teamId, notice: null }, token);
}
