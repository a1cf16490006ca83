import type { WebSocket } from 'ws';
import type { PortFrame } from '../../../foundation/ports/portFrame.ts';
import { decodeValue, encodeValue } from '../../../foundation/ports/valueCodec.ts';
import type { Port } from '../../../foundation/ports/port.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import type { LoopbackServer } from '../loopback/loopbackServer.ts';
import type { PortRouter } from '../ports/portRouter.ts';
import { APP_ORIGIN } from '../schemes/addresses.ts';
import type { ToBridge, ToHost } from './messages.ts';

/** The host's way to one document. */
export interface DocumentLine {
  say(message: ToBridge): void;
  tell(channel: string, value: Value, ports: readonly Port[]): void;
  /** Takes what came over the binding. */
  receive(text: string): void;
  leave(): void;
}

export interface DocumentLineParts {
  router: PortRouter;
  loopback: LoopbackServer;
  /** The slower way, which is there from the start. Settles once the document has heard the text. */
  callScript(text: string): Promise<unknown>;
  hear(message: ToHost): void;
  /** The socket has closed. Whoever has more to say needs a new line. */
  onBroken(): void;
}

export function createDocumentLine(parts: DocumentLineParts): DocumentLine {
  const { router, loopback, callScript, hear, onBroken } = parts;
  let socket: WebSocket | null = null;
  /** Ports wait for the socket, alone among all. */
  let waiting: string[] = [];
  /** The document's first words on the socket may overtake its last ones over the binding. */
  let early: ToHost[] | null = [];
  let unheard = 0;

  const take = (message: ToHost) => {
    if (message[0] === 'frame') held.receive(message[1]);
    else hear(message);
  };
  const sendOnSocket = (message: ToBridge) => {
    const text = encodeValue(message);
    if (socket) socket.send(text);
    else waiting.push(text);
  };
  const say = (message: ToBridge) => {
    // Nothing may overtake what the document hasn't heard yet.
    if (socket && !early && unheard === 0) return sendOnSocket(message);
    const text = encodeValue(message);
    unheard += 1;
    const heard = () => void (unheard -= 1);
    callScript(text).then(heard, heard);
  };

  let sendFrame = (frame: PortFrame) => sendOnSocket(['frame', frame]);
  const held = router.join((frame) => sendFrame(frame));

  const expected = loopback.expectSocket(APP_ORIGIN, (opened) => {
    socket = opened;
    for (const text of waiting) socket.send(text);
    waiting = [];
    socket.on('message', (data: Buffer) => {
      const message = decodeValue(data.toString()) as unknown as ToHost;
      if (early) early.push(message);
      else take(message);
    });
    socket.on('error', () => {});
    socket.on('close', () => {
      held.leave();
      onBroken();
    });
  });
  say(['socket', expected.address]);

  return {
    say,
    tell(channel, value, ports) {
      if (ports.length === 0) return say(['told', channel, value, []]);
      // The document has to know of a port before it gets the values that waited in there.
      const frames: PortFrame[] = [];
      const sendNow = sendFrame;
      sendFrame = (frame) => void frames.push(frame);
      const ends = ports.map(held.handOver);
      sendFrame = sendNow;
      sendOnSocket(['told', channel, value, ends]);
      frames.forEach(sendFrame);
    },
    receive(text) {
      const message = decodeValue(text) as unknown as ToHost;
      if (message[0] !== 'moved') return take(message);
      const due = early ?? [];
      early = null;
      due.forEach(take);
    },
    leave() {
      expected.withdraw();
      held.leave();
      socket?.close();
    },
  };
}
