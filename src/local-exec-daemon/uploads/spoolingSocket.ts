// The WebSocket library gives a message only when it has all of it. This stands between the library and the
// connection, and hands it long messages with their content spooled. Everything else passes as it came.
import type { Socket } from 'node:net';
import { Duplex } from 'node:stream';
import { type ByteReader, createByteReader } from './byteReader.ts';
import { spoolJsonFrame } from './spoolJsonFrame.ts';
import { SPOOLED_FROM_BYTES, type UploadSpool } from './uploadSpool.ts';

/** Greatest length of what a message holds besides an upload's content. */
export const LONGEST_MESSAGE = 16 * 1024 * 1024;
const LONGEST_HANDSHAKE = 64 * 1024;

const FINAL = 0x80;
const CONTROL = 0x08;
const MASKED = 0x80;
const LENGTH_OF_16_BITS = 126;
const LENGTH_OF_64_BITS = 127;

interface FrameHead {
  bytes: Buffer;
  /** The final bit, the reserved ones and the opcode. */
  flags: number;
  length: number;
}

async function takeHandshake(reader: ByteReader): Promise<Buffer> {
  let text = '';
  while (!text.endsWith('\r\n\r\n')) {
    if (text.length > LONGEST_HANDSHAKE) throw new Error('The handshake is too long.');
    text += (await reader.take((await reader.peek()).indexOf('\n') + 1 || 1)).toString('latin1');
  }
  return Buffer.from(text, 'latin1');
}

async function takeHead(reader: ByteReader): Promise<FrameHead> {
  const start = await reader.take(2);
  const [flags = 0, short = 0] = start;
  if (short & MASKED) throw new Error('A server’s frame is masked.');
  const long = await reader.take(short === LENGTH_OF_64_BITS ? 8 : short === LENGTH_OF_16_BITS ? 2 : 0);
  const length = long.length === 0 ? short : Number(`0x${long.toHex()}`);
  if (flags & CONTROL && length >= LENGTH_OF_16_BITS) throw new Error('A control frame is too long.');
  return { bytes: Buffer.concat([start, long]), flags, length };
}

function frameOf(flags: number, payload: Buffer): Buffer {
  const head = Buffer.of(flags | FINAL, LENGTH_OF_64_BITS, 0, 0, 0, 0, 0, 0, 0, 0);
  head.writeBigUInt64BE(BigInt(payload.length), 2);
  return Buffer.concat([head, payload]);
}

async function relay(reader: ByteReader, spool: UploadSpool, pass: (bytes: Buffer) => void): Promise<void> {
  const passFrame = async ({ bytes, length }: FrameHead) =>
    pass(Buffer.concat([bytes, await reader.take(length)]));

  /** Pings may come between a message's fragments. */
  async function* payloadFrom(first: FrameHead): AsyncGenerator<Buffer> {
    for (let head = first; ; head = await takeHead(reader)) {
      if (head.flags & CONTROL) await passFrame(head);
      else {
        yield* reader.pieces(head.length);
        if (head.flags & FINAL) return;
      }
    }
  }

  pass(await takeHandshake(reader));
  while (!(await reader.isAtEnd())) {
    const head = await takeHead(reader);
    if (head.flags & (FINAL | CONTROL) && head.length < SPOOLED_FROM_BYTES) await passFrame(head);
    else {
      const text = await spoolJsonFrame(payloadFrom(head), { spool, mostKeptBytes: LONGEST_MESSAGE });
      pass(frameOf(head.flags, text));
    }
  }
}

/** Wraps a client's socket before its handshake. */
export function spoolingSocket(socket: Socket, spool: UploadSpool): Duplex {
  const outer = new Duplex({
    // The library never pauses its socket.
    read() {},
    write: (chunk: Buffer, _, done) => void socket.write(chunk, done),
    writev: (chunks, done) => void socket.write(Buffer.concat(chunks.map(({ chunk }) => chunk)), done),
    final: (done) => void socket.end(done),
    destroy(error, done) {
      socket.destroy();
      done(error);
    },
  });
  socket.setNoDelay(true).on('error', (error) => outer.destroy(error));
  void relay(createByteReader(socket), spool, (bytes) => outer.push(bytes))
    .then(
      () => outer.push(null),
      (error: Error) => outer.destroy(error),
    )
    .then(() => setImmediate(spool.dropUnclaimed));
  return outer;
}
