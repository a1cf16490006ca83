// Keeps one link to the box. `connecting` until the box confirms it, then `connected`. A link that ends or falls
// silent is followed by another with exponential backoff; while another computer holds the tunnel the client is in
// `standby` and asks again at a fixed pace. Only a fresh claim takes the tunnel away from that computer.
import { lookup } from 'node:dns/promises';
import { connect } from 'node:net';
import type { TunnelMode } from '../../../../contracts/host/egressTunnelWire.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import type { ConnectAgent } from '../../../../foundation/network/socketAgent.ts';
import { createRetryPolicy } from '../../../../foundation/timing/retry.ts';
import { createTimerSlot } from '../../../../foundation/timing/timerSlot.ts';
import { type DestinationRules, resolveEgressDestination } from '../destinations/destination.ts';
import type { EgressPolicy } from '../destinations/egressPolicy.ts';
import type { PrivateDestinations } from '../destinations/privateDestinations.ts';
import type { DetachReason, RecheckReason, StaleReason, TunnelEvent } from '../tunnelTelemetry.ts';
import type { BoxConnection } from '../tunnelUrl.ts';
import type { TrafficTally } from './trafficTally.ts';
import { openTunnelLink, type TunnelLink } from './tunnelLink.ts';
import type { StreamDeps } from './tunnelStreams.ts';

export type ClientState = 'connecting' | 'connected' | 'standby' | 'off';

export interface EgressTunnelClient {
  start(): void;
  /** Final. With `release`, the box is told not to wait for this computer. */
  stop(how?: { release: boolean }): void;
  claim(): void;
  recheck(reason: RecheckReason): void;
}

export interface TunnelClientOptions {
  config: BoxConnection & { policy: EgressPolicy };
  tally: TrafficTally;
  onState(state: ClientState): void;
  onLifecycle(event: TunnelEvent): void;
  onResolveFailure(error: unknown): void;
  log(line: string): void;
  clientId(): string | undefined;
  ipv4Only(): boolean;
  privateDestinations(): PrivateDestinations;
  connectAgent?: ConnectAgent;
  lookupHost?: DestinationRules['lookupHost'];
  dialTarget?: StreamDeps['dialTarget'];
  clock: Clock;
}

export const CLAIM_FRESH_MS = 30_000;
const STALE_MS = 25_000;
const STANDBY_RECHECK_MS = 30_000;
/** A link that has lasted this long starts the backoff anew. One that the box confirms and drops at once doesn't. */
const STEADY_MS = 10_000;

export function createEgressTunnelClient(options: TunnelClientOptions): EgressTunnelClient {
  const { config, tally, clock, onState, onLifecycle, connectAgent } = options;
  const { lookupHost = (host, family) => lookup(host, { all: true, family }) } = options;
  const { dialTarget = (host, port) => connect({ host, port }) } = options;
  const pace = (name: string, initialDelayMs: number, maxDelayMs: number) =>
    createRetryPolicy({ name, mode: 'until-signal', initialDelayMs, maxDelayMs, clock });
  const waits = {
    connecting: pace('tamb-egress-tunnel-reconnect', 1000, 30_000),
    standby: pace('tamb-egress-tunnel-standby-recheck', STANDBY_RECHECK_MS, STANDBY_RECHECK_MS),
  };
  const reconnect = createTimerSlot();
  let link: TunnelLink | undefined;
  let claimRequestedAt = -Infinity;
  let reconnectAttempt = 0;
  let unansweredResetReported = false;
  let isStopped = false;

  const decide: StreamDeps['decide'] = async (destination) => {
    const decision = await resolveEgressDestination(destination, {
      policy: config.policy,
      allowPrivate: config.allowPrivate === true,
      readPrivateDestinations: options.privateDestinations,
      family: options.ipv4Only() ? 4 : undefined,
      lookupHost,
      onResolveFailure: options.onResolveFailure,
    });
    if (decision.kind === 'refused' && !isStopped) tally.recordPrivateRefusal(destination.host, decision);
    return decision;
  };

  const dropLink = (reason: DetachReason) => {
    if (!link) return;
    const [confirmedAt, now] = [link.confirmedAt(), clock.monotonicNow()];
    const durationMs = now - link.startedAt;
    link.drop({ release: reason === 'released' });
    link = undefined;
    if (confirmedAt !== undefined) {
      if (now - confirmedAt >= STEADY_MS) reconnectAttempt = 0;
      onLifecycle({ phase: 'detached', reason, attachedMs: now - confirmedAt });
      // Only the first of several failed attempts in a row is reported.
    } else if (reconnectAttempt === 0)
      onLifecycle({ phase: 'connecting_ended', outcome: reason, durationMs });
  };

  const connectAs = (mode: TunnelMode) => {
    reconnect.clear();
    dropLink('replaced');
    link = openTunnelLink(config, {
      mode,
      clientId: options.clientId(),
      connectAgent,
      decide,
      dialTarget,
      clock,
      onRelayed: tally.recordRelayed,
      onConfirmed() {
        onLifecycle({ phase: 'attached', mode });
        onState('connected');
      },
      onSilent: () => resetStaleLink('liveness'),
      onEnded(cause) {
        dropLink(cause);
        scheduleReconnect(cause === 'occupied' ? 'standby' : 'connecting');
      },
    });
  };

  const isClaimFresh = () => clock.monotonicNow() - claimRequestedAt < CLAIM_FRESH_MS;

  const scheduleReconnect = (state: keyof typeof waits) => {
    onState(state);
    // The claim of the other computer is the newer one.
    if (state === 'standby') claimRequestedAt = -Infinity;
    reconnectAttempt += 1;
    const wait = waits[state].schedule(reconnectAttempt);
    reconnect.arm(wait);
    wait.elapsed.then(
      () => !isStopped && !link && connectAs(isClaimFresh() ? 'claim' : 'if-free'),
      () => {},
    );
  };

  const connectClaiming = () => {
    claimRequestedAt = clock.monotonicNow();
    onState('connecting');
    connectAs('claim');
  };

  const resetStaleLink = (reason: StaleReason) => {
    if (!link) return;
    const [silentMs, wasConfirmed] = [link.silentMs(), link.confirmedAt() !== undefined];
    const mode = reason === 'claim' ? 'claim' : 'if-free';
    options.log(
      `egress-tunnel: no word from the box for ${Math.round(silentMs / 1000)}s (${reason}); reconnecting as ${mode}`,
    );
    if (wasConfirmed || !unansweredResetReported)
      onLifecycle({ phase: 'stale_reset', reason, silentMs, reconnect: mode });
    unansweredResetReported ||= !wasConfirmed;
    dropLink('stale');
    if (mode === 'claim') return connectClaiming();
    if (!wasConfirmed) return scheduleReconnect('connecting');
    onState('connecting');
    connectAs('if-free');
  };

  return {
    start() {
      onState('connecting');
      connectAs('if-free');
    },
    stop(how) {
      isStopped = true;
      reconnect.dispose();
      dropLink(how?.release ? 'released' : 'stopped');
      onState('off');
    },
    claim() {
      if (isStopped) return;
      if (!link?.isOpen()) {
        if (link?.mode !== 'claim') connectClaiming();
      } else if (link.silentMs() > STALE_MS) resetStaleLink('claim');
      else if (link.mode === 'if-free') claimRequestedAt = clock.monotonicNow();
    },
    recheck(reason) {
      if (isStopped) return;
      if (!link) connectAs(isClaimFresh() ? 'claim' : 'if-free');
      else if (link.silentMs() > STALE_MS) resetStaleLink(reason);
      else link.ping();
    },
  };
}
