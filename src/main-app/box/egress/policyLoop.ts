// Keeps the policy of one box current. One fetch runs at a time, so no answer overtakes another. A refresh may tighten
// the accepted policy but never loosen it: that takes a new loop, as each new box gets.
import type { Clock, Handle } from '../../../foundation/clock.ts';
import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import { HOUR_MS, MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import {
  type EgressPolicy,
  egressPoliciesEqual,
  loosensEgressPolicy,
  tightenEgressPolicy,
} from './destinations/egressPolicy.ts';
import { PrivateDestinations } from './destinations/privateDestinations.ts';
import type { FetchPolicy, PolicyAnswer } from './policyProvider.ts';

export interface PolicyLoop extends Handle {
  /** The accepted policy. Without one, there is no tunnel. */
  policy(): EgressPolicy | undefined;
  teamPrivateDestinations(): PrivateDestinations;
  lastAnswer(): PolicyAnswer['kind'] | undefined;
  /** When the box was last seen to be running, on the monotonic clock. */
  runningAt(): number | undefined;
  fetchNow(): void;
}

export interface PolicyLoopDeps {
  fetchPolicy: FetchPolicy;
  /** After how many failed refreshes in a row the accepted policy is dropped. */
  dropThreshold(): number;
  onChanged(change: { hasBoxWoken: boolean }): void;
  log(line: string): void;
  clock: Clock;
}

const REFRESH_MS = MINUTE_MS;
const FIRST_HOLD_MS = 5 * MINUTE_MS;
const LONGEST_HOLD_MS = HOUR_MS;

export function startPolicyLoop(deps: PolicyLoopDeps): PolicyLoop {
  const { clock, log } = deps;
  const stopped = new AbortController();
  let policy: EgressPolicy | undefined;
  let team: { key: string; destinations: PrivateDestinations } | undefined;
  let lastAnswer: PolicyAnswer['kind'] | undefined;
  let runningAt: number | undefined;
  let refreshFailures = 0;
  /** Until when no policy is asked for, after the deployment has turned the tunnel off. */
  let hold: { since: number; forMs: number } | undefined;

  const dropPolicy = () => {
    policy = undefined;
    team = undefined;
  };

  const acceptTeamPrivateDestinations = (rules: readonly unknown[]) => {
    const key = JSON.stringify(rules);
    if (key === team?.key) return;
    const { destinations, rejected } = PrivateDestinations.parse(rules);
    if (rejected.length > 0)
      log(`egress-tunnel: ignored ${rejected.length} malformed team private destination entries`);
    team = { key, destinations };
  };

  const acceptPolicy = (next: EgressPolicy) => {
    if (egressPoliciesEqual(policy, next)) return;
    if (policy && loosensEgressPolicy(policy, next)) {
      log(
        'egress-tunnel: applying only the tightening half of a loosening refresh; reconnect the box to loosen',
      );
      policy = tightenEgressPolicy(policy, next);
    } else policy = next;
  };

  const noteDisabledAnswer = (byDeployment: boolean) => {
    dropPolicy();
    if (!byDeployment) {
      hold = undefined;
      return log('egress-tunnel: the policy refused the tunnel; asking again at the next refresh');
    }
    const forMs = hold ? Math.min(hold.forMs * 2, LONGEST_HOLD_MS) : FIRST_HOLD_MS;
    hold = { since: clock.monotonicNow(), forMs };
    log(
      `egress-tunnel: the deployment turned the tunnel off; asking again in ${Math.round(forMs / MINUTE_MS)} min`,
    );
  };

  const notePolicyRefreshFailure = (error: unknown) => {
    refreshFailures += 1;
    if (!policy || refreshFailures < deps.dropThreshold())
      return log(`egress-tunnel: policy fetch failed (keeping the last known policy): ${errorLogTag(error)}`);
    log(
      `egress-tunnel: dropping the cached policy after ${refreshFailures} failed refreshes; detaching until a fresh policy arrives`,
    );
    dropPolicy();
    deps.onChanged({ hasBoxWoken: false });
  };

  const refresh = async () => {
    if (hold && clock.monotonicNow() - hold.since < hold.forMs) return;
    const answer = await deps.fetchPolicy(stopped.signal).catch((error: unknown) => {
      if (!stopped.signal.aborted) notePolicyRefreshFailure(error);
      throw error;
    });
    if (stopped.signal.aborted) return;
    const hasBoxWoken = lastAnswer === 'box-asleep' && answer.kind === 'policy';
    lastAnswer = answer.kind;
    runningAt = answer.kind === 'policy' ? clock.monotonicNow() : undefined;
    if (answer.kind === 'turned-off') noteDisabledAnswer(answer.byDeployment);
    else hold = undefined;
    if (answer.kind === 'policy') {
      refreshFailures = 0;
      acceptTeamPrivateDestinations(answer.privateRules);
      acceptPolicy(answer.policy);
    }
    deps.onChanged({ hasBoxWoken });
  };

  const run = createPollingPolicy({
    name: 'tamb-egress-tunnel-policy',
    intervalMs: REFRESH_MS,
    retry: createRetryPolicy({
      name: 'tamb-egress-tunnel-policy-retry',
      mode: 'until-signal',
      initialDelayMs: 5000,
      maxDelayMs: REFRESH_MS,
      clock,
    }),
    clock,
  }).start(refresh, stopped.signal);

  return {
    policy: () => policy,
    teamPrivateDestinations: () => team?.destinations ?? PrivateDestinations.PENDING,
    lastAnswer: () => lastAnswer,
    runningAt: () => runningAt,
    fetchNow: () => run.poke(),
    dispose: () => stopped.abort(),
  };
}
