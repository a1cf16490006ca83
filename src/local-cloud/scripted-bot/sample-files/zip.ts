import { crc32, deflateRawSync } from 'node:zlib';

const record = (signature: number, ...fields: readonly (readonly [value: number, bytes: 2 | 4])[]) => {
  const bytes = Buffer.alloc(4 + fields.reduce((sum, [, size]) => sum + size, 0));
  let at = bytes.writeUInt32LE(signature);
  for (const [value, size] of fields) at = bytes.writeUIntLE(value, at, size);
  return bytes;
};

/** Makes a zip archive, which is what office documents are. */
export function zipOf(files: Readonly<Record<string, string | Buffer>>): Buffer {
  const parts: Buffer[] = [];
  const directory: Buffer[] = [];
  let offset = 0;
  for (const [path, written] of Object.entries(files)) {
    const content = Buffer.from(written);
    const packed = deflateRawSync(content, { level: 1 });
    const name = Buffer.from(path);
    const facts = [
      [20, 2],
      [0, 2],
      [8, 2],
      [0, 4],
      [crc32(content), 4],
      [packed.length, 4],
      [content.length, 4],
      [name.length, 2],
    ] as const;
    const local = record(0x04034b50, ...facts, [0, 2]);
    directory.push(record(0x02014b50, [20, 2], ...facts, [0, 4], [0, 4], [0, 4], [offset, 4]), name);
    parts.push(local, name, packed);
    offset += local.length + name.length + packed.length;
  }
  const listing = Buffer.concat(directory);
  const count = Object.keys(files).length;
  const end = record(0x06054b50, [0, 4], [count, 2], [count, 2], [listing.length, 4], [offset, 4], [0, 2]);
  return Buffer.concat([...parts, listing, end]);
}
