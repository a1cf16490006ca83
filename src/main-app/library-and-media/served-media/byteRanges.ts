/** A range of bytes, both ends included. */
export interface ByteRange {
  start: number;
  end: number;
}

export type RangeOutcome = { kind: 'whole' } | ({ kind: 'partial' } & ByteRange) | { kind: 'unsatisfiable' };

const readHeader = (header: string | null) => {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header?.trim() ?? '') ?? [];
  return first === undefined || last === undefined ? null : { first, last };
};

/** Whether the range counts from the end, so that it says nothing without the file's size. */
export const isSuffixRange = (header: string | null): boolean => readHeader(header)?.first === '';

function parseMediaRange(header: string | null, size: number): RangeOutcome {
  const range = readHeader(header);
  if (!range) return { kind: 'whole' };
  const { first, last } = range;
  if (first === '') {
    if (last === '') return { kind: 'whole' };
    if (Number(last) === 0 || size === 0) return { kind: 'unsatisfiable' };
    return { kind: 'partial', start: Math.max(0, size - Number(last)), end: size - 1 };
  }
  const start = Number(first);
  if (start >= size) return { kind: 'unsatisfiable' };
  const end = last === '' ? size - 1 : Math.min(Number(last), size - 1);
  return end < start ? { kind: 'whole' } : { kind: 'partial', start, end };
}

/** For files and streams: a range that makes no sense there gives the whole file, which every player copes with. */
export function parseByteRange(header: string | null, size: number): ByteRange | null {
  const range = parseMediaRange(header, size);
  return range.kind === 'partial' ? range : null;
}

export interface LoadedMedia {
  bytes: Uint8Array;
  contentType: string | null;
}

/** For media in memory: a range that can't be satisfied is refused. */
export function byteRangeResponse({ bytes, contentType }: LoadedMedia, header: string | null): Response {
  const size = bytes.length;
  const range = parseMediaRange(header, size);
  const headers = new Headers({ 'cache-control': 'no-store', 'accept-ranges': 'bytes' });
  if (contentType !== null) headers.set('content-type', contentType);
  if (range.kind === 'unsatisfiable') {
    headers.set('content-range', `bytes */${size}`);
    return new Response(null, { status: 416, headers });
  }
  const isWhole = range.kind === 'whole';
  const body = isWhole ? bytes : bytes.subarray(range.start, range.end + 1);
  headers.set('content-length', String(body.length));
  if (!isWhole) headers.set('content-range', `bytes ${range.start}-${range.end}/${size}`);
  return new Response(body as Uint8Array<ArrayBuffer>, { status: isWhole ? 200 : 206, headers });
}

/** The headers that a file's answer and a stream's have in common. */
export const rangeHeaders = (
  contentType: string,
  { start, end }: ByteRange,
  range: ByteRange | null,
  size: number,
) =>
  new Headers({
    'content-type': contentType,
    'content-length': String(end - start + 1),
    'accept-ranges': 'bytes',
    'cache-control': 'no-cache',
    ...(range && { 'content-range': `bytes ${start}-${end}/${size}` }),
  });

export const notFound = (): Response => new Response(null, { status: 404 });
