import {
  decodeTunnelFrame,
  TUNNEL_OCCUPIED_STATUS,
  type TunnelMode,
  tunnelCloseCodes,
} from '../../../../contracts/host/egressTunnelWire.ts';
import { createIdleWatchdogPolicy } from '../../../../foundation/timing/idleWatchdog.ts';
import { createPollingPolicy } from '../../../../foundation/timing/polling.ts';
import type { BoxConnection } from '../tunnelUrl.ts';
import { openTunnelSocket, type SocketRequest } from './tunnelSocket.ts';
import { createTunnelStreams, type StreamDeps } from './tunnelStreams.ts';

/** One attempt to be the box's tunnel: it connects, opens, is confirmed by the box, and ends. */
export interface TunnelLink {
  readonly mode: TunnelMode;
  readonly startedAt: number;
  isOpen(): boolean;
  confirmedAt(): number | undefined;
  silentMs(): number;
  /** Asks the box for a sign of life. */
  ping(): void;
  /** Ends all its streams at once. Nothing is told after that. */
  drop(how?: { release: boolean }): void;
}

export interface LinkDeps extends StreamDeps, SocketRequest {
  onConfirmed(): void;
  onSilent(): void;
  onEnded(cause: 'occupied' | 'closed'): void;
}

const PING_INTERVAL_MS = 10_000;
const LIVENESS_MS = 45_000;

export function openTunnelLink(connection: BoxConnection, deps: LinkDeps): TunnelLink {
  const { clock } = deps;
  const socket = openTunnelSocket(connection, deps);
  const streams = createTunnelStreams(socket, deps);
  const startedAt = clock.monotonicNow();
  // On the wall clock: the monotonic one stands still while the computer sleeps, which is when links die.
  let heardAt = clock.now();
  let confirmedAt: number | undefined;
  let isDropped = false;

  const isOpen = () => socket.readyState === socket.OPEN;
  const ping = () => {
    if (isOpen()) socket.ping();
  };
  const pings = createPollingPolicy({
    name: 'tamb-egress-tunnel-ping',
    intervalMs: PING_INTERVAL_MS,
    clock,
  }).start(async () => ping());
  const liveness = createIdleWatchdogPolicy({
    name: 'tamb-egress-tunnel-box-liveness',
    idleMs: LIVENESS_MS,
    clock,
  }).arm(deps.onSilent);
  const hear = () => {
    heardAt = clock.now();
    liveness.kick();
  };

  const drop: TunnelLink['drop'] = (how) => {
    isDropped = true;
    for (const part of [pings, liveness, streams]) part.dispose();
    if (how?.release && isOpen()) socket.close(tunnelCloseCodes.released, 'released');
    else socket.terminate();
  };
  const end = (isOccupied: boolean) => {
    if (isDropped) return;
    drop();
    deps.onEnded(isOccupied ? 'occupied' : 'closed');
  };

  for (const signOfLife of ['open', 'ping', 'pong']) socket.on(signOfLife, hear);
  socket.on('message', (message, isBinary) => {
    if (isDropped) return;
    hear();
    const frame = isBinary && message instanceof Uint8Array ? decodeTunnelFrame(message) : null;
    if (!frame) return;
    if (frame.kind !== 'confirmed') return streams.handleFrame(frame);
    if (confirmedAt !== undefined) return;
    confirmedAt = clock.monotonicNow();
    deps.onConfirmed();
  });
  socket.on('unexpected-response', (_, { statusCode }) => end(statusCode === TUNNEL_OCCUPIED_STATUS));
  socket.on('close', (code) => end(code === tunnelCloseCodes.occupied));
  socket.on('error', () => end(false));

  return {
    mode: deps.mode,
    startedAt,
    isOpen,
    confirmedAt: () => confirmedAt,
    silentMs: () => clock.now() - heardAt,
    ping,
    drop,
  };
}
