import type { WebSocket } from 'ws';
import type { PortFrame } from '../../../foundation/ports/portFrame.ts';
import { decodeValue, encodeValue } from '../../../foundation/ports/valueCodec.ts';
import type { Port } from '../../../foundation/ports/port.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import type { Expected, LoopbackServer } from '../loopback/loopbackServer.ts';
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
  let expected: Expected;
  let socket: WebSocket | null = null;
  /** Only messages that bring ports or go to them wait here, until the document has moved to the socket. */
  const waiting: string[] = [];
  /** The document's first words on the socket may overtake its last ones over the binding. */
  let early: ToHost[] | null = [];
  let unheard = 0;

  const take = (message: ToHost) => {
    if (message[0] === 'frame') held.receive(message[1]);
    else hear(message);
  };
  const sendOnSocket = (message: ToBridge) => {
    const text = encodeValue(message);
    if (early) waiting.push(text);
    else socket?.send(text);
  };
  const say = (message: ToBridge) => {
    // Messages that the document hasn't received yet go first.
    if (!early && unheard === 0) return sendOnSocket(message);
    const text = encodeValue(message);
    unheard += 1;
    const heard = () => void (unheard -= 1);
    callScript(text).then(heard, heard);
  };

  let sendFrame = (frame: PortFrame) => sendOnSocket(['frame', frame]);
  const held = router.join((frame) => sendFrame(frame));

  const breakOff = () => {
    held.leave();
    onBroken();
  };
  const offerSocket = () => {
    expected = loopback.expectSocket(APP_ORIGIN, (opened) => {
      socket = opened;
      opened.on('message', (data: Buffer) => {
        const message = decodeValue(data.toString()) as unknown as ToHost;
        if (early) early.push(message);
        else take(message);
      });
      opened.on('error', () => {});
      opened.on('close', () => {
        if (!early) breakOff();
      });
    });
    say(['socket', expected.address]);
  };
  const move = () => {
    const due = early ?? [];
    early = null;
    for (const text of waiting.splice(0)) socket?.send(text);
    due.forEach(take);
  };
  const lose = () => {
    expected.withdraw();
    // Before the move nothing was said on the socket, so another one can carry all of it.
    if (early) offerSocket();
    else breakOff();
  };
  offerSocket();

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
      switch (message[0]) {
        case 'moved':
          return move();
        case 'lost':
          // The host may have noticed the loss itself, and this may already be the next line.
          if (message[1] === expected.address) lose();
          return;
        default:
          take(message);
      }
    },
    leave() {
      expected.withdraw();
      held.leave();
      socket?.close();
    },
  };
}
