/** Thrown for a file that is too large when unpacked. */
export class UnpackedTooLarge extends Error {}

const MOST_UNPACKED_BYTES = 160 * 1024 * 1024;

const END_OF_DIRECTORY = 0x06054b50;
const DIRECTORY_ENTRY = 0x02014b50;
const LOCAL_ENTRY = 0x04034b50;
const END_BYTES = 22;
const MOST_COMMENT_BYTES = 0xffff;

interface Entry {
  flags: number;
  checksum: number;
  name: Uint8Array;
  content: Uint8Array;
}

/**
 * Returns the same archive without compression. Readers trust the sizes that an archive claims, so a small one could
 * fill the memory; here, the bytes are counted as they come. The browser also unpacks far faster than the readers.
 * Other files are returned as they are.
 */
export async function unpackZip(
  packedBytes: Uint8Array,
  mostBytes = MOST_UNPACKED_BYTES,
): Promise<Uint8Array<ArrayBuffer>> {
  const bytes = new Uint8Array(packedBytes);
  const view = new DataView(bytes.buffer);
  if (bytes.length < END_BYTES || view.getUint32(0, true) !== LOCAL_ENTRY) return bytes;
  const end = findEnd(view);
  const entries: Entry[] = [];
  let room = mostBytes;
  let at = view.getUint32(end + 16, true);
  for (let count = view.getUint16(end + 10, true); count > 0; count--) {
    if (view.getUint32(at, true) !== DIRECTORY_ENTRY) throw new Error('the archive has no such entry');
    const [method, contentBytes] = [view.getUint16(at + 10, true), view.getUint32(at + 20, true)];
    const nameBytes = view.getUint16(at + 28, true);
    const local = view.getUint32(at + 42, true);
    const start = local + 30 + view.getUint16(local + 26, true) + view.getUint16(local + 28, true);
    const packed = bytes.subarray(start, start + contentBytes);
    const content = method === 0 ? packed : await inflate(packed, room);
    room -= content.length;
    if (room < 0) throw new UnpackedTooLarge();
    entries.push({
      flags: view.getUint16(at + 8, true),
      checksum: view.getUint32(at + 16, true),
      name: bytes.subarray(at + 46, at + 46 + nameBytes),
      content,
    });
    at += 46 + nameBytes + view.getUint16(at + 30, true) + view.getUint16(at + 32, true);
  }
  return packStored(entries);
}

function findEnd(view: DataView): number {
  const first = Math.max(0, view.byteLength - END_BYTES - MOST_COMMENT_BYTES);
  for (let at = view.byteLength - END_BYTES; at >= first; at--)
    if (view.getUint32(at, true) === END_OF_DIRECTORY) return at;
  throw new Error('the archive is cut off');
}

async function inflate(packed: Uint8Array<ArrayBuffer>, room: number): Promise<Uint8Array> {
  const parts: Uint8Array[] = [];
  let total = 0;
  const stream = new Blob([packed]).stream().pipeThrough(new DecompressionStream('deflate-raw'));
  const reader = stream.getReader();
  for (let next; !(next = await reader.read()).done; ) {
    total += next.value.length;
    if (total > room) {
      await reader.cancel();
      throw new UnpackedTooLarge();
    }
    parts.push(next.value);
  }
  return joined(parts, total);
}

function joined(parts: readonly Uint8Array[], total: number): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(total);
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

/** Bit 3 says that the sizes follow the content, which is no longer so. */
const WITHOUT_TRAILING_SIZES = ~(1 << 3);

function packStored(entries: readonly Entry[]): Uint8Array<ArrayBuffer> {
  const parts: Uint8Array[] = [];
  const directory: Uint8Array[] = [];
  let total = 0;
  for (const { flags, checksum, name, content } of entries) {
    const header = (signature: number, length: number, shift: number) => {
      const bytes = new Uint8Array(length);
      const view = new DataView(bytes.buffer);
      view.setUint32(0, signature, true);
      view.setUint16(shift + 4, 20, true);
      view.setUint16(shift + 6, flags & WITHOUT_TRAILING_SIZES, true);
      view.setUint32(shift + 14, checksum, true);
      view.setUint32(shift + 18, content.length, true);
      view.setUint32(shift + 22, content.length, true);
      view.setUint16(shift + 26, name.length, true);
      return { bytes, view };
    };
    const entry = header(DIRECTORY_ENTRY, 46, 2);
    entry.view.setUint32(42, total, true);
    directory.push(entry.bytes, name);
    const local = header(LOCAL_ENTRY, 30, 0).bytes;
    parts.push(local, name, content);
    total += local.length + name.length + content.length;
  }
  const directoryBytes = directory.reduce((sum, { length }) => sum + length, 0);
  const end = new DataView(new ArrayBuffer(END_BYTES));
  end.setUint32(0, END_OF_DIRECTORY, true);
  end.setUint16(8, entries.length, true);
  end.setUint16(10, entries.length, true);
  end.setUint32(12, directoryBytes, true);
  end.setUint32(16, total, true);
  return joined([...parts, ...directory, new Uint8Array(end.buffer)], total + directoryBytes + END_BYTES);
}
