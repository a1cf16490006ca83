import type { WebSocket } from 'ws';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import type { OriginExecutor } from '../executor/executorContract.ts';
import type { ExecutorResponse } from '../executor/executorResponse.ts';
import { fromJsonTransportRequest, toJsonTransportResponse } from '../executor/jsonFrames.ts';
import { createRunningRequests } from '../provider/runningRequests.ts';

const FULL_BYTES = 1024 * 1024;

/** Serves the requests of one socket. Their answers can go nowhere else, so they end with it. */
export function serveGatewaySocket(
  socket: WebSocket,
  deps: { executor(): OriginExecutor; onCountChanged(): void; log(line: string): void },
) {
  /** This transport knows a file only as one frame. */
  const pieces = new Map<string, Uint8Array[]>();
  const joinPieces = (response: ExecutorResponse): ExecutorResponse | undefined => {
    if (response.kind !== 'file' || (!response.hasMore && !pieces.has(response.requestId))) return response;
    const { requestId, bytes = new Uint8Array(), hasMore } = response;
    const gathered = [...(pieces.get(requestId) ?? []), bytes];
    pieces.set(requestId, hasMore ? gathered : []);
    return hasMore ? undefined : { kind: 'file', requestId, bytes: Buffer.concat(gathered) };
  };

  const requests = createRunningRequests({
    ...deps,
    respond(response) {
      const whole = joinPieces(response);
      const frame = whole && toJsonTransportResponse(whole);
      if (!frame) return undefined;
      const sent = new Promise<void>((resolve) => socket.send(JSON.stringify(frame), () => resolve()));
      return socket.bufferedAmount > FULL_BYTES ? sent : undefined;
    },
    onEnded: (requestId) => pieces.delete(requestId),
  });

  let wasWelcomed = false;
  let isTaking = true;
  const stopTaking = () => {
    isTaking = false;
    requests.abandonWork();
    return requests.drained();
  };
  socket.on('message', (data: Buffer) => {
    wasWelcomed = true;
    const request = fromJsonTransportRequest(parseJsonOrUndefined(data.toString('utf8')));
    if (request && isTaking) requests.startRequest(request);
  });
  // It closes next.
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
