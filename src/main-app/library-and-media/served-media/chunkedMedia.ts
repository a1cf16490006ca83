import { clamp } from '../../../foundation/clamp.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import { type ByteRange, isSuffixRange, notFound, parseByteRange, rangeHeaders } from './byteRanges.ts';
import { sniffImageMime } from '../../../foundation/images/imageType.ts';

const CHUNK_BYTES = 1024 * 1024;
const SLICE_BYTES = 64 * 1024;
const PROBE_BYTES = 4096;
const FIRST_DOCUMENT_BYTES = 256 * 1024;
const LONGEST_DOCUMENT_BYTES = 32 * 1024 * 1024;

export interface MediaReference {
  path: string;
}

export interface MediaChunk {
  data: Uint8Array;
  totalSize: number;
  mime: string | null;
}

export interface ChunkRange {
  start: number;
  length: number;
  /** The path's own name tells the type, so nobody need look. */
  isTypeKnown: boolean;
}

/** Reads a file that lies elsewhere, a piece at a time. */
export interface ChunkReader<Reference extends MediaReference = MediaReference> {
  /** Null when there is no such file. A length of 0 gives its size alone. */
  readChunk(reference: Reference, range: ChunkRange): Promise<MediaChunk | null>;
}

const isMediaName = (path: string) => isOneOf(['image', 'video', 'audio'], fileKindOf(path));

/** Answers with a file that lies elsewhere. No more than one piece of it is ever held here. */
export async function serveChunkedMedia<Reference extends MediaReference>(
  reader: ChunkReader<Reference>,
  reference: Reference,
  request: Pick<Request, 'headers'>,
): Promise<Response> {
  const header = request.headers.get('range');
  const isTypeKnown = isMediaName(reference.path);
  const needsProbe = !isTypeKnown || isSuffixRange(header);
  const probe = needsProbe
    ? await reader.readChunk(reference, { start: 0, length: isTypeKnown ? 0 : PROBE_BYTES, isTypeKnown })
    : null;
  if (needsProbe && !probe) return notFound();

  const presumedSize = probe?.totalSize ?? Number.MAX_SAFE_INTEGER;
  const first = parseByteRange(header, presumedSize);
  const start = first?.start ?? 0;
  const end = first?.end ?? presumedSize - 1;
  const chunk = await reader.readChunk(reference, {
    start,
    length: clamp(end - start + 1, 0, CHUNK_BYTES),
    isTypeKnown,
  });
  const type = chunk?.mime ?? probe?.mime ?? (probe && sniffImageMime(probe.data));
  if (!chunk || !type) return notFound();

  const size = chunk.totalSize;
  const range = probe ? first : parseByteRange(header, size);
  if (size <= 0 || start >= size || chunk.data.length === 0) {
    const headers = { 'accept-ranges': 'bytes', 'content-range': `bytes */${Math.max(0, size)}` };
    return new Response(null, { status: 416, headers });
  }
  const part = { start, end: Math.min(range?.end ?? size - 1, size - 1) };
  return new Response(chunkedMediaStream(reader, reference, { isTypeKnown, first: chunk.data, part, size }), {
    status: range ? 206 : 200,
    headers: rangeHeaders(type, part, range, size),
  });
}

export interface ChunkedStreamOptions {
  isTypeKnown: boolean;
  /** The bytes at the start of the part. */
  first: Uint8Array;
  part: ByteRange;
  size: number;
}

function chunkedMediaStream<Reference extends MediaReference>(
  reader: ChunkReader<Reference>,
  reference: Reference,
  { isTypeKnown, first, part, size }: ChunkedStreamOptions,
): ReadableStream<Uint8Array> {
  let position = part.start;

  const deliver = (data: Uint8Array, to: ReadableStreamDefaultController<Uint8Array>) => {
    for (let at = 0; at < data.length; at += SLICE_BYTES) to.enqueue(data.subarray(at, at + SLICE_BYTES));
    position += data.length;
    if (position > part.end) to.close();
  };
  const readNext = async () => {
    const length = Math.min(part.end - position + 1, CHUNK_BYTES);
    try {
      return await reader.readChunk(reference, { start: position, length, isTypeKnown });
    } catch (error) {
      reportDesktopEdgeFailure('media', 'read', error);
      throw error;
    }
  };

  return new ReadableStream<Uint8Array>({
    start: (to) => deliver(first, to),
    async pull(to) {
      const chunk = await readNext();
      if (!chunk || chunk.data.length === 0 || chunk.totalSize !== size)
        throw new Error(`Remote media read failed at byte ${position}`);
      deliver(chunk.data, to);
    },
  });
}

/** A whole page for a frame, which asks for no ranges. */
export async function serveChunkedDocument<Reference extends MediaReference>(
  reader: ChunkReader<Reference>,
  reference: Reference,
): Promise<Response> {
  const read = (length: number) => reader.readChunk(reference, { start: 0, length, isTypeKnown: false });
  const size = (await read(0))?.totalSize ?? 0;
  if (size <= 0 || size > LONGEST_DOCUMENT_BYTES) return notFound();
  const first = (await read(Math.min(size, FIRST_DOCUMENT_BYTES)))?.data;
  if (!first?.length) return notFound();
  const part = { start: 0, end: size - 1 };
  return new Response(chunkedMediaStream(reader, reference, { isTypeKnown: false, first, part, size }), {
    headers: {
      'content-type': 'text/html; charset=utf-8',
      'content-length': String(size),
      'cache-control': 'no-cache',
    },
  });
}
