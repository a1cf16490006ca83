import { elapsedMs, type Handle } from '../../foundation/clock.ts';
import type { GatewayConnection, ResolveConnection } from './connection.ts';
import type { FailureEpisode } from './eventLoop.ts';
import { probeGatewayHealth } from './health.ts';
import { refreshConnectionIfDue } from './liveStream.ts';
import type { GatewayPause } from './pause.ts';
import { type GatewayTiming, RETURN_WATCH_AGE_LIMIT_MS } from './timing.ts';

/** Ends a long wait for the next connection as soon as a gateway that was down is back, or has moved. */
export function watchForGatewayReturn(deps: {
  connection: GatewayConnection | null;
  episode: FailureEpisode;
  /** Controls the wait. Aborting it lets the next attempt begin. */
  waiting: AbortController;
  resolve: ResolveConnection;
  timing: GatewayTiming;
  pause: GatewayPause;
}): Handle | undefined {
  const { episode, waiting, timing, pause } = deps;
  const { clock } = timing;
  let { connection } = deps;
  const isTooOld = elapsedMs(episode.startedAtMs, clock.monotonicNow()) > RETURN_WATCH_AGE_LIMIT_MS;
  if (!connection || pause.cause() !== null || pause.isInducedOffline() || isTooOld) return undefined;

  const look = async (known: GatewayConnection) => {
    // A way that can't be found now may be found at the next look.
    const found = await refreshConnectionIfDue(known, { ...deps, clock, signal: waiting.signal }).catch(
      () => known,
    );
    if (found.baseUrl !== known.baseUrl) return waiting.abort();
    connection = found;
    const health = await probeGatewayHealth(timing, found);
    if (waiting.signal.aborted) return;
    if (!health) episode.sawUnhealthyGateway = true;
    else if (episode.sawUnhealthyGateway) {
      // Only a change counts: a gateway that was well all along refuses the stream for another reason.
      episode.sawUnhealthyGateway = false;
      waiting.abort();
    }
  };
  return timing.gatewayReturnWatch.start(async () => {
    if (connection) await look(connection);
  }, waiting.signal);
}
