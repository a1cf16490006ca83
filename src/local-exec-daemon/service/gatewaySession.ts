import type { WebSocket } from 'ws';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { OriginExecutor } from '../executor/executorContract.ts';
import { fromJsonTransportRequest } from '../executor/jsonFrames.ts';
import { createRunningRequests } from '../provider/runningRequests.ts';
import type { UploadSpool } from '../uploads/uploadSpool.ts';
import { createFrameWriter, FULL_BYTES } from './frameWriter.ts';

/** Serves the requests of one socket. Their answers can go nowhere else, so they end with it. */
export function serveGatewaySocket(
  socket: WebSocket,
  deps: { executor(): OriginExecutor; uploads: UploadSpool; onCountChanged(): void; log(line: string): void },
) {
  const requests = createRunningRequests({ ...deps, respond: createFrameWriter(socket) });

  let wasWelcomed = false;
  let isTaking = true;
  const stopTaking = () => {
    isTaking = false;
    requests.abandonWork();
    return requests.drained();
  };
  socket.on('message', (data: Buffer) => {
    wasWelcomed = true;
    if (!isTaking) return;
    const frame = parseJsonOrUndefined(data.toString('utf8'));
    const request = fromJsonTransportRequest(frame);
    if (request) requests.startRequest(deps.uploads.claim(request));
    else if (isUnknownRecord(frame) && typeof frame.requestId === 'string')
      requests.refuseDamaged(frame.kind, frame.requestId);
    deps.uploads.dropUnclaimed();
  });
  // After an error the socket closes, which is handled below.
  socket.on('error', () => {});
  const closed = new Promise((resolve) => socket.once('close', resolve));

  return {
    inflightCount: requests.inflightCount,
    ended: closed.then(stopTaking).then(() => ({ wasWelcomed })),
    async end() {
      if (socket.bufferedAmount <= FULL_BYTES) await stopTaking();
      socket.terminate();
    },
  };
}
export type GatewaySession = ReturnType<typeof serveGatewaySocket>;
