import type { Clock } from '../../../foundation/clock.ts';
import { unreachable } from '../../../foundation/errors/unreachable.ts';
import { accountScopeOfPrincipal } from '../../../foundation/model/accounts/accountScope.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { createRetryPolicy, type RetryWait } from '../../../foundation/timing/retry.ts';
import type { AuthStatus } from '../../../contracts/host/authStatus.ts';
import type { SelectedTeam, TeamFallback } from '../../../contracts/host/teams.ts';
import type { PickOutcome, SelectedTeamEffect } from './scopeState.ts';
import { resolveStoredTeam, type TeamFacts } from './teamResolution.ts';
import { readTeamFacts, type SelectedTeamPorts } from './selectedTeamPorts.ts';
import { selectedTeamReducer, type SelectedTeamEvent, type SelectedTeamState } from './selectedTeamState.ts';

export class TeamPickRefusedError extends Error {
  override name = 'TeamPickRefusedError';
  readonly reason: Exclude<PickOutcome, 'selected'>;

  constructor(reason: Exclude<PickOutcome, 'selected'>) {
    super(`The team can’t be selected: ${reason}`);
    this.reason = reason;
  }
}

export interface TeamSelection {
  noteTeamSelectionAuthStatus(status: AuthStatus): void;
  refreshTeamSelection(): void;
  awaitTeamSelectionIdle(): Promise<void>;
  /** For a box that has just come into reach. */
  noteBoxConnected(): void;
  getSelectedTeam(): Promise<SelectedTeam>;
  /** Resolves once the pages have been told. Fails with a `TeamPickRefusedError`. */
  selectTeam(teamId: number): Promise<void>;
  acknowledgeFallback(notice: TeamFallback): void;
}

/** The user's next pick waits for the box no longer than this. A box that connects hears of the team again. */
const MIRROR_TIMEOUT_MS = 10_000;

export function wireSelectedTeam(ports: SelectedTeamPorts, { clock }: { clock?: Clock } = {}): TeamSelection {
  let state: SelectedTeamState = { kind: 'signed-out' };
  let lastToken = 0;
  const settledPicks = createListeners<[pickId: number, outcome: PickOutcome]>();
  const idle = createListeners();
  const retries = createRetryPolicy({
    name: 'selected-team-resolve',
    mode: 'until-signal',
    initialDelayMs: 5000,
    maxDelayMs: 5 * 60_000,
    clock,
  });
  const mirrorDeadline = createDeadlinePolicy({
    name: 'selected-team-mirror',
    timeoutMs: MIRROR_TIMEOUT_MS,
    clock,
  });
  let retry: { attempt: number; wait?: RetryWait } = { attempt: 0 };

  const isIdle = () => state.kind === 'signed-out' || state.scope.phase.kind === 'idle';

  const dispatch = (event: SelectedTeamEvent) => {
    lastToken += 1;
    const step = selectedTeamReducer(state, event, lastToken);
    state = step.state;
    for (const effect of step.effects) run(effect);
    if (isIdle()) idle.tell();
  };

  const forgetRetry = () => {
    retry.wait?.dispose();
    retry = { attempt: 0 };
  };
  /** What failed because the backend was out of reach is tried again until it answers. */
  const retryLater = () => {
    retry.wait?.dispose();
    const wait = retries.schedule(retry.attempt + 1);
    retry = { attempt: retry.attempt + 1, wait };
    wait.elapsed.then(
      () => dispatch({ kind: 'resolve-requested' }),
      () => {},
    );
  };

  const answer = async (token: number | null, leg: string, work: () => Promise<boolean>) => {
    let isDone = false;
    try {
      isDone = await work();
    } catch (error) {
      ports.onProblem(leg, error);
    }
    if (token !== null) dispatch({ kind: isDone ? 'done' : 'failed', token });
  };

  const run = (effect: SelectedTeamEffect): void => {
    switch (effect.kind) {
      case 'read-facts': {
        const { token, slot, pickedTeamId } = effect;
        readTeamFacts(ports, { slot, pickedTeamId }).then(
          (facts) => {
            forgetRetry();
            ports.onResolved(teamStateOf(facts));
            dispatch({ kind: 'facts-read', token, facts });
          },
          (error: unknown) => {
            ports.onProblem('memberships', error);
            retryLater();
            dispatch({ kind: 'failed', token });
          },
        );
        return;
      }
      case 'write': {
        const scope = accountScopeOfPrincipal({ principal: effect.slot });
        void answer(effect.token, 'write', async () => {
          const { kind } = await ports.writeSelectedTeamId(effect.teamId ?? undefined, scope);
          return kind === 'updated';
        });
        return;
      }
      case 'announce':
        ports.onChange({ ...effect.snapshot, kept: effect.kept });
        void answer(effect.token, 'announce', async () => true);
        return;
      case 'resync-host-mirror':
        void answer(effect.token, 'mirror', () => mirrorDeadline.run(() => ports.resyncHostMirror(effect)));
        return;
      case 'reload':
        void answer(effect.token, 'reload', async () => {
          await ports.reloadAccount();
          return true;
        });
        return;
      case 'expose-scope-gate':
        ports.exposeScopeGate();
        return;
      case 'settle-pick':
        settledPicks.tell(effect.pickId, effect.outcome);
        return;
      default:
        return unreachable(effect);
    }
  };

  return {
    noteTeamSelectionAuthStatus(status) {
      // The last account stays signed in until the new sign-in has ended.
      if (status.kind === 'logging-in') return;
      forgetRetry();
      dispatch({ kind: 'slot-changed', slot: status.kind === 'logged-in' ? (status.authId ?? null) : null });
    },
    refreshTeamSelection: () => dispatch({ kind: 'resolve-requested' }),
    async awaitTeamSelectionIdle() {
      if (isIdle()) return;
      const { promise, resolve } = Promise.withResolvers<void>();
      const stop = idle.add(resolve);
      await promise;
      stop();
    },
    noteBoxConnected: () => dispatch({ kind: 'mirror-requested' }),
    async getSelectedTeam() {
      const scope = state.kind === 'active' ? state.scope : null;
      if (scope?.selection.kind === 'resolved')
        return { selectedTeamId: scope.selection.teamId, fallback: scope.notice };
      const stored =
        scope && (await ports.readSelectedTeamId(accountScopeOfPrincipal({ principal: scope.slot })));
      return { selectedTeamId: stored ?? null, fallback: null };
    },
    async selectTeam(teamId) {
      const pickId = lastToken + 1;
      const { promise, resolve } = Promise.withResolvers<PickOutcome>();
      const stop = settledPicks.add((settled, outcome) => {
        if (settled === pickId) resolve(outcome);
      });
      dispatch({ kind: 'team-picked', pick: { pickId, teamId } });
      const outcome = await promise;
      stop();
      if (outcome !== 'selected') throw new TeamPickRefusedError(outcome);
    },
    acknowledgeFallback: (notice) => dispatch({ kind: 'fallback-acknowledged', notice }),
  };
}

function teamStateOf(facts: TeamFacts): string {
  const { kind } = resolveStoredTeam(facts);
  if (kind === 'kept') return 'kept';
  if (kind === 'no-selection') return 'no_selection';
  return facts.memberships.length > 1 ? 'stale_selection_multi' : 'stale_selection_single';
}
