/** Reads given numbers of bytes from a stream, however it is cut into pieces. Throws when the stream ends too early. */
export function createByteReader(source: AsyncIterable<Uint8Array>) {
  const incoming = source[Symbol.asyncIterator]();
  let held: Buffer = Buffer.alloc(0);
  let position = 0;

  /** What has arrived and wasn't taken yet. Empty only at the end. */
  async function peek(): Promise<Buffer> {
    while (held.length === 0) {
      const { done, value } = await incoming.next();
      if (done) break;
      held = Buffer.from(value.buffer, value.byteOffset, value.length);
    }
    return held;
  }

  async function* pieces(count: number): AsyncGenerator<Buffer> {
    for (let left = count; left > 0; ) {
      const piece = (await peek()).subarray(0, left);
      if (piece.length === 0) throw new Error('The message is cut off.');
      held = held.subarray(piece.length);
      position += piece.length;
      left -= piece.length;
      yield piece;
    }
  }

  return {
    peek,
    pieces,
    take: async (count: number): Promise<Buffer> => Buffer.concat(await Array.fromAsync(pieces(count))),
    isAtEnd: async () => (await peek()).length === 0,
    position: () => position,
  };
}
export type ByteReader = ReturnType<typeof createByteReader>;
