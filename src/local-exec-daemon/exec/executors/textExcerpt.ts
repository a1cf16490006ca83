import type { ReadArgs } from '../../../proto/duzaziru/v1/exec_protocol_pb.js';

/** An answer travels in one frame. */
const MOST_CHARS = 1_000_000;

type Wanted = Pick<ReadArgs, 'offset' | 'limit' | 'maxChars'>;
type Pieces = () => Iterable<string> | AsyncIterable<string>;

interface Excerpt {
  content: string;
  totalLines: number;
  /** The character limit cut the wanted lines short. */
  truncated: boolean;
}

/** Lines count from 1. A negative offset counts from the end, which takes a second pass. */
export async function excerptOf(pieces: Pieces, { offset = 1, limit, maxChars }: Wanted): Promise<Excerpt> {
  const first = Math.max(
    1,
    offset < 0 ? (await excerptOf(pieces, { maxChars: 1 })).totalLines + offset + 1 : offset,
  );
  const end = first + (limit || Infinity);
  const room = Math.min(maxChars || MOST_CHARS, MOST_CHARS);
  let content = '';
  let line = 1;
  let isInLine = false;
  for await (const piece of pieces()) {
    for (let from = 0; from < piece.length; ) {
      const lineFeed = piece.indexOf('\n', from);
      const to = lineFeed < 0 ? piece.length : lineFeed + 1;
      if (line >= first && line < end && content.length <= room) content += piece.slice(from, to);
      isInLine = lineFeed < 0;
      if (!isInLine) line++;
      from = to;
    }
  }
  return {
    content: content.slice(0, room).toWellFormed().replaceAll('\r\n', '\n'),
    totalLines: isInLine ? line : line - 1,
    truncated: content.length > room,
  };
}
