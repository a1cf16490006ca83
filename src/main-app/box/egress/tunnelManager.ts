// Decides at each change whether this computer is the way out of one account's box, and keeps exactly one client
// running accordingly. A client runs only while the gates are open, a box is known and its policy is accepted.
import { isDeepStrictEqual } from 'node:util';
import type { EgressTunnelStatus } from '../../../contracts/host/boxState.ts';
import { delayWith, type Handle } from '../../../foundation/clock.ts';
import type { CommitRecord } from './commitRecord.ts';
import { PrivateDestinations } from './destinations/privateDestinations.ts';
import { createTrafficTally } from './link/trafficTally.ts';
import {
  CLAIM_FRESH_MS,
  type ClientState,
  createEgressTunnelClient,
  type EgressTunnelClient,
  type TunnelClientOptions,
} from './link/tunnelClient.ts';
import { releaseEgressTunnel } from './link/tunnelRelease.ts';
import { type PolicyLoop, type PolicyLoopDeps, startPolicyLoop } from './policyLoop.ts';
import { createRouteReleaser, type ReleaseSettlement } from './routeReleaser.ts';
import type { TunnelEvent, WakeTrigger } from './tunnelTelemetry.ts';
import type { BoxConnection } from './tunnelUrl.ts';

/** `off` may also mean that the settings file can't be read; only `released` gives routes back. */
export type TunnelWish = 'on' | 'off' | 'released';

export interface EgressTunnelManager extends Handle {
  setWish(wish: TunnelWish): void;
  setBoxConnection(connection: BoxConnection | null): void;
  claim(): void;
  recheck(reason: 'resume' | 'unlock'): void;
}

export interface TunnelManagerDeps
  extends Omit<TunnelClientOptions, 'config' | 'tally' | 'onState'>,
    Pick<PolicyLoopDeps, 'fetchPolicy' | 'dropThreshold'> {
  /** Takes precedence over the box's. */
  envConnection: BoxConnection | null;
  record: CommitRecord;
  /** Resolves once `clientId` won't change any more. */
  identified: Promise<void>;
  onStatus(status: EgressTunnelStatus): void;
}

const IDENTIFICATION_WAIT_MS = 5000;

export function createEgressTunnelManager(deps: TunnelManagerDeps): EgressTunnelManager {
  const { clock, log, record } = deps;
  let wish: TunnelWish = 'off';
  let boxConnection: BoxConnection | null = null;
  let policies: PolicyLoop | undefined;
  let running: { client: EgressTunnelClient; config: TunnelClientOptions['config'] } | undefined;
  let clientState: ClientState = 'off';
  let pendingClaimAt = -Infinity;
  let wakeTrigger: WakeTrigger = 'start';
  let isDisposed = false;

  const connection = () => deps.envConnection ?? boxConnection;

  const state = (): EgressTunnelStatus['state'] => {
    const answer = policies?.lastAnswer();
    if (!policies || answer === 'turned-off') return 'off';
    if (clientState === 'connected' || clientState === 'standby') return clientState;
    return answer === 'box-asleep' ? 'asleep' : 'connecting';
  };
  const publish = () => {
    if (!isDisposed) deps.onStatus({ state: state(), ...tally.counts() });
  };
  const tally = createTrafficTally({ onChanged: publish, onLifecycle: deps.onLifecycle, clock });

  const onClientEvent = (event: TunnelEvent) => {
    // The backend knows whether the box has gone to sleep.
    if (event.phase === 'detached' && (event.reason === 'closed' || event.reason === 'stale'))
      policies?.fetchNow();
    if (event.phase !== 'attached') return deps.onLifecycle(event);
    const runningAt = policies?.runningAt();
    const sinceWakeMs = runningAt === undefined ? undefined : clock.monotonicNow() - runningAt;
    deps.onLifecycle({ ...event, wakeTrigger, sinceWakeMs });
  };

  const releaseCommittedBox = async (
    box: BoxConnection,
    onSending: () => void,
  ): Promise<ReleaseSettlement> => {
    if (deps.clientId() === undefined)
      await Promise.race([deps.identified, delayWith(clock, IDENTIFICATION_WAIT_MS)]);
    if (wish !== 'released' || isDisposed) return 'withdrawn';
    onSending();
    const clientId = deps.clientId();
    const outcome = await releaseEgressTunnel(box, clientId, deps);
    if (outcome === 'released') return outcome;
    // Without an id, the holder may be this very computer.
    return outcome === 'occupied' && clientId !== undefined ? 'held-by-another-client' : 'retry';
  };
  const releaser = createRouteReleaser({ record, releaseCommittedBox, onSettled: () => reconcile(), log });
  const includeIfCommitted = (box: BoxConnection | null) => {
    if (box && wish === 'released' && record.has(box.url)) releaser.include(box);
  };

  const stopClient = () => {
    running?.client.stop({ release: wish === 'released' });
    running = undefined;
  };
  const stopPolicies = () => {
    policies?.dispose();
    policies = undefined;
  };

  const runClient = (target: BoxConnection) => {
    policies ??= startPolicyLoop({
      ...deps,
      onChanged({ hasBoxWoken }) {
        const before = running;
        reconcile();
        if (!hasBoxWoken) return;
        wakeTrigger = 'policy';
        before?.client.recheck('reachable');
      },
    });
    const { teamPrivateDestinations } = policies;
    const policy = policies.policy();
    if (!policy) return stopClient();
    const config = { ...target, policy };
    if (isDeepStrictEqual(running?.config, config)) return;
    stopClient();
    releaser.commit(target);
    const client = createEgressTunnelClient({
      ...deps,
      config,
      tally,
      privateDestinations: () =>
        PrivateDestinations.union(teamPrivateDestinations(), deps.privateDestinations()),
      onLifecycle: onClientEvent,
      onState(next) {
        clientState = next;
        publish();
      },
    });
    running = { client, config };
    if (clock.monotonicNow() - pendingClaimAt < CLAIM_FRESH_MS) client.claim();
    else client.start();
    pendingClaimAt = -Infinity;
  };

  const reconcile = () => {
    if (isDisposed) return;
    const target = wish === 'on' ? connection() : null;
    if (!target) {
      stopPolicies();
      stopClient();
      releaser.flush();
    } else if (!releaser.isReleasing(target)) runClient(target);
    publish();
  };

  return {
    setWish(next) {
      if (next === wish) return;
      wish = next;
      if (wish !== 'on') pendingClaimAt = -Infinity;
      if (wish === 'released') releaser.request();
      else releaser.cancel();
      includeIfCommitted(connection());
      reconcile();
    },
    setBoxConnection(next) {
      const isSameBox = next !== null && isDeepStrictEqual(next, boxConnection);
      if (!isSameBox) stopPolicies();
      boxConnection = next;
      wakeTrigger = isSameBox ? 'reconnect' : 'start';
      includeIfCommitted(connection());
      reconcile();
      if (!isSameBox) return;
      policies?.fetchNow();
      running?.client.recheck('reachable');
    },
    claim() {
      if (wish !== 'on') return;
      wakeTrigger = 'claim';
      if (policies?.lastAnswer() === 'box-asleep') policies.fetchNow();
      if (running) running.client.claim();
      else pendingClaimAt = clock.monotonicNow();
    },
    recheck(reason) {
      wakeTrigger = reason;
      policies?.fetchNow();
      running?.client.recheck(reason);
    },
    dispose() {
      isDisposed = true;
      stopPolicies();
      stopClient();
      tally.dispose();
    },
  };
}
