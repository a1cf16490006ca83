import {
  TUNNEL_OCCUPIED_STATUS,
  tunnelCloseCodes,
  tunnelHeaders,
} from '../../../../contracts/host/egressTunnelWire.ts';
import { type Clock, realClock } from '../../../../foundation/clock.ts';
import type { ConnectAgent } from '../../../../foundation/network/socketAgent.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import type { BoxConnection } from '../tunnelUrl.ts';
import { openTunnelSocket } from './tunnelSocket.ts';

export type ReleaseOutcome = 'released' | 'occupied' | 'failed';

const RELEASE_DEADLINE_MS = 15_000;

/** Tells the box not to wait for this computer any more, and to use its own network again. */
export function releaseEgressTunnel(
  connection: BoxConnection,
  clientId: string | undefined,
  { connectAgent, clock = realClock }: { connectAgent?: ConnectAgent | undefined; clock?: Clock } = {},
): Promise<ReleaseOutcome> {
  return new Promise((resolve) => {
    const socket = openTunnelSocket(connection, { mode: 'if-free', isRelease: true, clientId, connectAgent });
    const deadline = createDelayPolicy({ name: 'egress-release', delayMs: RELEASE_DEADLINE_MS, clock }).arm(
      () => end('failed'),
    );
    const end = (outcome: ReleaseOutcome) => {
      deadline.dispose();
      resolve(outcome);
      socket.terminate();
    };
    let isAcknowledged = false;
    let hasOpened = false;
    socket.on('upgrade', ({ headers }) => {
      isAcknowledged = headers[tunnelHeaders.release] === '1';
    });
    socket.on('unexpected-response', (_, { statusCode }) =>
      end(statusCode === TUNNEL_OCCUPIED_STATUS ? 'occupied' : 'failed'),
    );
    socket.on('open', () => {
      hasOpened = true;
      // An older box has taken this for an ordinary link, and understands the close code.
      if (!isAcknowledged) socket.close(tunnelCloseCodes.released, 'released');
    });
    socket.on('close', (code) => {
      if (hasOpened && (!isAcknowledged || code === tunnelCloseCodes.released)) end('released');
      else end(hasOpened && code === tunnelCloseCodes.occupied ? 'occupied' : 'failed');
    });
    socket.on('error', () => end('failed'));
  });
}
