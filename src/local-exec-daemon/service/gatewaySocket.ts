import { connect as connectSecurely } from 'node:tls';
import { isIP } from 'node:net';
import { WebSocket } from 'ws';
import {
  COMPUTER_ID_HEADER,
  type DaemonGatewayConnection,
  localExecPaths,
} from '../../contracts/daemon/gatewayConnection.ts';
import { bareHostOf } from '../../foundation/network/hosts.ts';
import type { Network } from '../../foundation/network/network.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import { longestSendMs } from '../provider/providerTiming.ts';
import { LONGEST_MESSAGE, spoolingSocket } from '../uploads/spoolingSocket.ts';
import type { UploadSpool } from '../uploads/uploadSpool.ts';

const HANDSHAKE_MS = 15_000;
const PONG_MS = 15_000;
const dialing = createDeadlinePolicy({ name: 'local-exec-dial', timeoutMs: HANDSHAKE_MS });
const pinging = createPollingPolicy({ name: 'local-exec-ping', intervalMs: 20_000, leading: false });

/** Connects through the user's proxy. A socket whose other end has fallen silent closes itself. */
export async function openGatewaySocket(
  { baseUrl, token, headers }: DaemonGatewayConnection,
  {
    computerId,
    network,
    uploads,
    signal,
  }: {
    computerId: string;
    network: Pick<Network, 'connect'>;
    uploads: UploadSpool;
    signal: AbortSignal;
  },
): Promise<WebSocket> {
  const url = new URL(`${baseUrl.replace(/\/$/, '')}${localExecPaths.socket}`);
  const bare = await dialing.run((attempt) => network.connect(url, { signal: attempt }), signal);
  const host = bareHostOf(url);
  const carrier =
    url.protocol === 'https:'
      ? connectSecurely({ socket: bare, host, ...(!isIP(host) && { servername: host }) })
      : bare;
  const socket = new WebSocket(url, {
    headers: {
      ...headers,
      ...(token && { authorization: `Bearer ${token}` }),
      [COMPUTER_ID_HEADER]: computerId,
    },
    createConnection: () => spoolingSocket(carrier, uploads),
    handshakeTimeout: HANDSHAKE_MS,
    maxPayload: LONGEST_MESSAGE,
    perMessageDeflate: false,
  });
  let [bytesRead, heardAt, arrivedBytes] = [0, performance.now(), 0];
  // A pong returns how many bytes had been written before its ping. They have all arrived by now.
  socket.on('pong', (data) => (arrivedBytes = Number(data)));
  const pings = pinging.start(async () => {
    const now = performance.now();
    if (bare.bytesRead !== bytesRead) heardAt = now;
    bytesRead = bare.bytesRead;
    // A ping waits behind what is still on its way, such as a large file.
    if (now - heardAt > PONG_MS + longestSendMs(bare.bytesWritten - arrivedBytes)) socket.terminate();
    else if (socket.readyState === WebSocket.OPEN) socket.ping(String(bare.bytesWritten));
  });
  return socket.once('close', pings.dispose);
}
