// The TCP streams of one link. The frames know no flow control, so back pressure acts on the link as a whole: while
// the box doesn't take what was sent, no host is read; while a host doesn't take what came, the box isn't read. A
// stream that holds up the others for too long is ended.
import type { Socket } from 'node:net';
import type { WebSocket } from 'ws';
import { encodeTunnelFrame, type TunnelFrame } from '../../../../contracts/host/egressTunnelWire.ts';
import type { Clock, Handle } from '../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { createTimerSlot, type TimerSlot } from '../../../../foundation/timing/timerSlot.ts';
import type { EgressDecision } from '../destinations/destination.ts';

export interface StreamDeps {
  decide(destination: { host: string; port: number }): Promise<EgressDecision>;
  dialTarget(address: string, port: number): Socket;
  onRelayed(): void;
  clock: Clock;
}

export interface TunnelStreams extends Handle {
  handleFrame(frame: TunnelFrame): void;
}

interface Stream {
  id: number;
  /** Present from the dial on. What is written before it has connected waits in it. */
  socket?: Socket;
  pending: Uint8Array[];
  /** What came from the box and hasn't left for the host. */
  backlogBytes: number;
  closedByPeer: boolean;
  /** For the dial, and for the host's last words once the box has closed. */
  deadline: TimerSlot;
}

const MOST_STREAMS = 256;
const STREAM_BACKLOG_BYTES = 256 * 1024;
const LINK_BACKLOG_BYTES = 1024 * 1024;
/** Greatest backlog. Only a box that goes on asking without ever reading reaches it. */
const HOPELESS_BACKLOG_BYTES = 64 * 1024 * 1024;
const DIAL_TIMEOUT_MS = 15_000;
const STALL_TIMEOUT_MS = 20_000;
const LINGER_MS = 60_000;

/** Even a single byte that waits takes memory for its bookkeeping. */
const weightOf = (payload: Uint8Array) => Math.max(payload.length, 256);

export function createTunnelStreams(link: WebSocket, deps: StreamDeps): TunnelStreams {
  const { clock } = deps;
  const streams = new Map<number, Stream>();
  const stalled = new Map<Stream, Handle>();
  const pausedHosts = new Set<Socket>();
  const isHeld = (stream: Stream) => streams.get(stream.id) === stream;

  const resumeHosts = () => {
    if (pausedHosts.size === 0 || link.bufferedAmount > LINK_BACKLOG_BYTES) return;
    for (const socket of pausedHosts) socket.resume();
    pausedHosts.clear();
  };
  const send = (frame: TunnelFrame) => {
    if (link.bufferedAmount > HOPELESS_BACKLOG_BYTES) link.terminate();
    else link.send(encodeTunnelFrame(frame), resumeHosts);
  };

  const unstall = (stream: Stream) => {
    stalled.get(stream)?.dispose();
    if (stalled.delete(stream) && stalled.size === 0) link.resume();
  };
  const forget = (stream: Stream) => {
    streams.delete(stream.id);
    stream.deadline.dispose();
    unstall(stream);
    if (stream.socket) pausedHosts.delete(stream.socket.destroy());
  };
  /** Ends a stream. With a reason, the box learns that it broke. */
  const end = (stream: Stream, reason?: string) => {
    if (!isHeld(stream)) return;
    forget(stream);
    send(reason ? { kind: 'refused', streamId: stream.id, reason } : { kind: 'close', streamId: stream.id });
  };
  const endAfter = (stream: Stream, delayMs: number, reason: string) =>
    createDelayPolicy({ name: 'egress-stream-end', delayMs, clock }).arm(() => end(stream, reason));
  const linger = (stream: Stream) => stream.deadline.arm(endAfter(stream, LINGER_MS, 'timeout'));

  const passOn = (stream: Stream, socket: Socket, payload: Uint8Array) =>
    socket.write(payload, () => {
      stream.backlogBytes -= weightOf(payload);
      if (stream.backlogBytes <= STREAM_BACKLOG_BYTES) unstall(stream);
    });

  const relay = (stream: Stream, socket: Socket) => {
    stream.socket = socket.setNoDelay();
    socket.on('connect', () => {
      if (stream.closedByPeer) linger(stream);
      else stream.deadline.clear();
      deps.onRelayed();
    });
    socket.on('data', (payload: Buffer) => {
      if (stream.closedByPeer) linger(stream);
      send({ kind: 'data', streamId: stream.id, payload });
      if (link.bufferedAmount > LINK_BACKLOG_BYTES) pausedHosts.add(socket.pause());
    });
    socket.on('error', () => end(stream, 'unreachable'));
    socket.on('close', () => end(stream));
    for (const payload of stream.pending.splice(0)) passOn(stream, socket, payload);
    if (stream.closedByPeer) socket.end();
  };

  const open = async (id: number, destination: { host: string; port: number }) => {
    if (streams.size >= MOST_STREAMS) return send({ kind: 'refused', streamId: id, reason: 'busy' });
    const stream: Stream = {
      id,
      pending: [],
      backlogBytes: 0,
      closedByPeer: false,
      deadline: createTimerSlot(),
    };
    streams.set(id, stream);
    stream.deadline.arm(endAfter(stream, DIAL_TIMEOUT_MS, 'timeout'));
    try {
      const decision = await deps.decide(destination);
      if (!isHeld(stream)) return;
      if (decision.kind === 'address') relay(stream, deps.dialTarget(decision.address, destination.port));
      else end(stream, decision.kind === 'refused' ? decision.refusal : decision.kind);
    } catch {
      end(stream, 'unreachable');
    }
  };

  const write = (stream: Stream, view: Uint8Array) => {
    // A short view would keep all that was read with it in memory.
    const payload = view.length * 2 < view.buffer.byteLength ? new Uint8Array(view) : view;
    stream.backlogBytes += weightOf(payload);
    if (stream.socket) passOn(stream, stream.socket, payload);
    else stream.pending.push(payload);
    if (stream.backlogBytes <= STREAM_BACKLOG_BYTES || stalled.has(stream)) return;
    stalled.set(stream, endAfter(stream, STALL_TIMEOUT_MS, 'stalled'));
    link.pause();
  };

  const closeByPeer = (stream: Stream) => {
    stream.closedByPeer = true;
    if (stream.socket?.end().connecting === false) linger(stream);
  };

  return {
    handleFrame(frame) {
      const stream = streams.get(frame.streamId);
      if (frame.kind === 'open' && !stream) void open(frame.streamId, frame);
      if (!stream || stream.closedByPeer) return;
      if (frame.kind === 'data' && stream.socket?.writable !== false) write(stream, frame.payload);
      if (frame.kind === 'close') closeByPeer(stream);
    },
    dispose: () => streams.forEach(forget),
  };
}
