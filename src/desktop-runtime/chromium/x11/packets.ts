/** Texts and lists fill up to whole words of four bytes. */
const padded = (data: Buffer) => Buffer.concat([data, Buffer.alloc(-data.length & 3)]);

export function words(...values: readonly number[]): Buffer {
  const data = Buffer.alloc(values.length * 4);
  values.forEach((value, index) => data.writeUInt32LE(value >>> 0, index * 4));
  return data;
}

/** Numbers become words. The first two bytes are what the request is and one small argument. */
export function request(opcode: number, detail: number, ...parts: readonly (number | Buffer)[]): Buffer {
  const body = parts.map((part) => (typeof part === 'number' ? words(part) : padded(part)));
  const packet = Buffer.concat([Buffer.from([opcode, detail, 0, 0]), ...body]);
  packet.writeUInt16LE(packet.length / 4, 2);
  return packet;
}

export const readWords = (data: Buffer): number[] =>
  Array.from({ length: data.length >> 2 }, (_, index) => data.readUInt32LE(index * 4));

/** Cuts a stream into packets; null until the next one is complete. */
export function createPacketReader(): (data: Buffer, lengthOf: (held: Buffer) => number) => Buffer[] {
  let held = Buffer.alloc(0);
  return (data, lengthOf) => {
    held = Buffer.concat([held, data]);
    const packets: Buffer[] = [];
    for (let length = lengthOf(held); length <= held.length; length = lengthOf(held)) {
      packets.push(held.subarray(0, length));
      held = held.subarray(length);
    }
    return packets;
  };
}
