import type { SynthesizedSpeech } from '../../../../contracts/host/methods/speech.ts';

/** A piece of a text that is spoken in one go; the end is exclusive. */
export interface Segment {
  start: number;
  end: number;
}

/** The service takes 1500 characters. The first pieces are shorter, so that the voice begins soon. */
const LONGEST = [240, 600, 1000, 1500, 1500];

const sentences = new Intl.Segmenter(undefined, { granularity: 'sentence' });

/** Cuts a text between sentences. What doesn't fit isn't read aloud. */
export function splitReadAloudSegments(text: string): { segments: Segment[]; isTruncated: boolean } {
  const segments: Segment[] = [];
  let open: Segment | null = null;
  const close = () => {
    if (open) segments.push(open);
    open = null;
  };
  for (const { index, segment } of sentences.segment(text)) {
    let start = index + segment.length - segment.trimStart().length;
    const end = index + segment.trimEnd().length;
    while (start < end) {
      const longest = LONGEST[segments.length];
      if (longest === undefined) return { segments, isTruncated: true };
      const from: number = open ? (open as Segment).start : start;
      if (end - from <= longest) {
        open = { start: from, end };
        break;
      }
      if (!open) {
        const cut = cutAtWord(text, start, start + longest);
        open = { start, end: cut };
        start = cut + (text.slice(cut).length - text.slice(cut).trimStart().length);
      }
      close();
    }
  }
  close();
  return { segments, isTruncated: false };
}

function cutAtWord(text: string, start: number, latest: number): number {
  const space = text.slice(start, latest + 1).search(/\s\S*$/);
  if (space > 0) return start + space;
  // Never between the halves of one character.
  return /[\uD800-\uDBFF]/.test(text.charAt(latest - 1)) ? latest - 1 : latest;
}

/** A piece with what is known of its sound. */
export interface SpokenSegment extends Segment {
  charTimesMs?: SynthesizedSpeech['charTimesMs'];
  /** Measured once it has been loaded. */
  durationMs?: number;
}

const MS_PER_CHARACTER = 60;

const durationOf = ({ start, end, charTimesMs, durationMs }: SpokenSegment): number =>
  durationMs ?? charTimesMs?.at(-1)?.endMs ?? (end - start) * MS_PER_CHARACTER;

export const totalDurationMs = (segments: readonly SpokenSegment[]): number =>
  segments.reduce((total, segment) => total + durationOf(segment), 0);

/** The segment that is heard at the given time. After the end, it is the end of the last one. */
export function locateSegmentPosition(
  segments: readonly SpokenSegment[],
  positionMs: number,
): { index: number; offsetMs: number; playedMs: number } {
  let playedMs = 0;
  for (const [index, segment] of segments.entries()) {
    const duration = durationOf(segment);
    const offsetMs = Math.max(0, positionMs - playedMs);
    if (offsetMs < duration || index === segments.length - 1)
      return { index, offsetMs: Math.min(offsetMs, duration), playedMs };
    playedMs += duration;
  }
  return { index: 0, offsetMs: 0, playedMs: 0 };
}

/** The character that is spoken at the given time. */
export function charOffsetAtPosition(segments: readonly SpokenSegment[], positionMs: number): number {
  const { index, offsetMs } = locateSegmentPosition(segments, positionMs);
  const segment = segments[index];
  if (!segment) return 0;
  const length = segment.end - segment.start;
  const spoken = segment.charTimesMs
    ? segment.charTimesMs.findLastIndex(({ startMs }) => startMs <= offsetMs)
    : Math.floor((length * offsetMs) / (durationOf(segment) || 1));
  return segment.start + Math.min(Math.max(0, spoken), length);
}

export function positionAtCharOffset(segments: readonly SpokenSegment[], offset: number): number {
  let playedMs = 0;
  for (const segment of segments) {
    if (offset < segment.end) {
      const within = Math.max(0, offset - segment.start);
      const share = within / (segment.end - segment.start);
      return playedMs + (segment.charTimesMs?.[within]?.startMs ?? share * durationOf(segment));
    }
    playedMs += durationOf(segment);
  }
  return playedMs;
}
