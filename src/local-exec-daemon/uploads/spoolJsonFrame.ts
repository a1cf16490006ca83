import { attemptSync } from '../../foundation/attemptSync.ts';
import { type ByteReader, createByteReader } from './byteReader.ts';
import type { UploadSpool } from './uploadSpool.ts';

const CONTENT_OPENING = '"bytesBase64":"';
const CUT_ESCAPE = /\\(u.{0,3})?$/;
const DAMAGED = 'The content of the upload is damaged.';

/**
 * The returned function finds where in a piece the content of the frame's own `bytesBase64` begins. It needs every
 * piece up to that one.
 */
function createContentFinder() {
  let depth = 0;
  let place: 'outside' | 'string' | 'escape' = 'outside';
  /** The last characters of the outermost object, without the blanks between its parts. */
  let tail = '';
  return (piece: Buffer): number | undefined => {
    for (const [at, byte] of piece.entries()) {
      const character = String.fromCharCode(byte);
      if (place === 'escape') place = 'string';
      else if (place === 'string')
        place = character === '"' ? 'outside' : character === '\\' ? 'escape' : place;
      else if (character === '"') place = 'string';
      else if ('{['.includes(character)) depth++;
      else if ('}]'.includes(character)) depth--;
      else if (character <= ' ') continue;
      if (depth !== 1) continue;
      tail = tail.slice(-CONTENT_OPENING.length) + character;
      if (tail.endsWith(CONTENT_OPENING) && /^[{,]/.test(tail)) return at + 1;
    }
    return undefined;
  };
}

/** Up to the closing quote. Some encoders escape `/`, `+` or `=`, and some break lines. */
async function* decodeBase64String(reader: ByteReader): AsyncGenerator<Uint8Array | Error> {
  let cutEscape = '';
  let cutGroup = '';
  const decode = (written: string, isLast: boolean) => {
    const whole = cutEscape + written;
    cutEscape = isLast ? '' : (CUT_ESCAPE.exec(whole.slice(-5))?.[0] ?? '');
    const complete = whole.slice(0, whole.length - cutEscape.length);
    const text = cutGroup + String(JSON.parse(`"${complete}"`)).replaceAll(/[ \t\r\n]/g, '');
    // The last group is held back, since only it may be padded.
    const ready = isLast ? text : text.slice(0, text.length - (text.length % 4 || 4));
    cutGroup = text.slice(ready.length);
    if (!isLast && ready.includes('=')) throw new Error(DAMAGED);
    return Uint8Array.fromBase64(ready);
  };
  for (let isLast = false; !isLast; ) {
    const ahead = await reader.peek();
    const quote = ahead.indexOf('"');
    isLast = quote >= 0 || ahead.length === 0;
    const written = (await reader.take(quote >= 0 ? quote : ahead.length)).toString('latin1');
    const decoded = attemptSync(() => decode(written, isLast));
    yield decoded.ok ? decoded.value : new Error(DAMAGED);
  }
}

/** The text of a JSON frame, with a ticket in place of an upload's content. */
export async function spoolJsonFrame(
  text: AsyncIterable<Uint8Array>,
  { spool, mostKeptBytes }: { spool: UploadSpool; mostKeptBytes: number },
): Promise<Buffer> {
  const reader = createByteReader(text);
  const findContent = createContentFinder();
  const kept: Buffer[] = [];
  // A frame has one content. If each repetition of the field were spooled, one frame could fill the whole spool.
  let hasSpooled = false;
  for (let keptBytes = 0; !(await reader.isAtEnd()); ) {
    const ahead = await reader.peek();
    const contentAt = hasSpooled ? undefined : findContent(ahead);
    keptBytes += contentAt ?? ahead.length;
    if (keptBytes > mostKeptBytes) throw new Error('The frame is too long.');
    kept.push(await reader.take(contentAt ?? ahead.length));
    if (contentAt === undefined) continue;
    hasSpooled = true;
    const ticket = await spool.store(decodeBase64String(reader));
    kept.push(Buffer.from(ticket.toBase64()));
  }
  return Buffer.concat(kept);
}
