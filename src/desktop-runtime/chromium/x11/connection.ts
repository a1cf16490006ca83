import type { Socket } from 'node:net';
import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import type { Authority } from './displaySocket.ts';
import { createPacketReader, request } from './packets.ts';

/** A line to the X server, which draws the windows of most Linux desktops. */
export interface XConnection {
  /** The window that is the whole screen. */
  readonly root: number;
  /** Size of the screen, in its own pixels. */
  readonly screen: { width: number; height: number };
  /** Numbers of the lowest and the highest key. */
  readonly keyCodes: { first: number; last: number };
  /** A number for something that we make on the server. */
  newId(): number;
  /** For requests without an answer. Their failure changes nothing here. */
  tell(packet: Buffer): void;
  /** Rejects when the server refuses, or has gone. */
  ask(packet: Buffer): Promise<Buffer>;
  /** For requests that have no answer, but may be refused. */
  attempt(packet: Buffer): Promise<void>;
  /** An event starts with the number of its kind. */
  onEvent(fn: (event: Buffer) => void): Stop;
}

export class XServerError extends Error {
  override name = 'XServerError';
}

const LOWEST_BYTE_FIRST = 0x6c;
const VERSION = 11;
const ERROR = 0;
const REPLY = 1;
const LONG_EVENT = 35;
const GET_INPUT_FOCUS = 43;

export async function openConnection(socket: Socket, { name, data }: Authority): Promise<XConnection> {
  const cut = createPacketReader();
  const events = createListeners<[Buffer]>();
  const waiting = new Map<number, PromiseWithResolvers<Buffer>>();
  const welcome = Promise.withResolvers<Buffer>();
  let isWelcome = false;
  let sequence = 0;
  let lastId = 0;

  const receive = (packet: Buffer) => {
    if (!isWelcome) {
      isWelcome = true;
      return welcome.resolve(packet);
    }
    const kind = packet[0]!;
    if (kind > REPLY) return events.tell(packet);
    const number = packet.readUInt16LE(2);
    const question = waiting.get(number);
    waiting.delete(number);
    if (kind === ERROR)
      question?.reject(new XServerError(`the X server refused a request (error ${packet[1]})`));
    else question?.resolve(packet);
  };
  const end = () => {
    const gone = new XServerError('the X server is gone');
    welcome.reject(gone);
    for (const question of waiting.values()) question.reject(gone);
    waiting.clear();
  };
  socket.on('data', (part: Buffer) => cut(part, isWelcome ? packetLength : welcomeLength).forEach(receive));
  socket.on('error', end);
  socket.on('close', end);
  // The desktop is no reason to keep the app running.
  socket.unref();

  const tell = (packet: Buffer) => {
    // The server counts the requests, and so names them in its answers.
    sequence = (sequence + 1) & 0xffff;
    socket.write(packet);
  };

  const greeting = request(LOWEST_BYTE_FIRST, 0, name.length << 16, data.length, Buffer.from(name), data);
  greeting.writeUInt16LE(VERSION, 2);
  socket.write(greeting);
  const answer = await welcome.promise;
  if (answer[0] !== 1) throw new XServerError('the X server refused the connection; its key may be missing');
  const screen = firstScreenOf(answer);

  const ask = (packet: Buffer) => {
    tell(packet);
    const question = Promise.withResolvers<Buffer>();
    if (socket.destroyed) question.reject(new XServerError('the X server is gone'));
    else waiting.set(sequence, question);
    return question.promise;
  };
  return {
    ...screen,
    keyCodes: { first: answer[34]!, last: answer[35]! },
    newId: () => answer.readUInt32LE(12) + ++lastId,
    tell,
    ask,
    async attempt(packet) {
      const refusal = ask(packet);
      const number = sequence;
      try {
        // The server answers in order: once it answers the next request, it has accepted this one.
        await Promise.race([refusal, ask(request(GET_INPUT_FOCUS, 0))]);
      } finally {
        waiting.delete(number);
      }
    },
    onEvent: events.add,
  };
}

const welcomeLength = (held: Buffer) =>
  held.length < 8 ? Number.POSITIVE_INFINITY : 8 + 4 * held.readUInt16LE(6);

function packetLength(held: Buffer): number {
  if (held.length < 32) return Number.POSITIVE_INFINITY;
  return held[0] === REPLY || held[0] === LONG_EVENT ? 32 + 4 * held.readUInt32LE(4) : 32;
}

/** It comes after the server's own name and the list of its picture formats. */
function firstScreenOf(welcome: Buffer): Pick<XConnection, 'root' | 'screen'> {
  const nameLength = (welcome.readUInt16LE(24) + 3) & ~3;
  const at = 40 + nameLength + 8 * welcome[29]!;
  return {
    root: welcome.readUInt32LE(at),
    screen: { width: welcome.readUInt16LE(at + 20), height: welcome.readUInt16LE(at + 22) },
  };
}
