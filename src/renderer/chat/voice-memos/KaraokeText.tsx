import type { MouseEvent } from 'react';
import { charOffsetAtPosition, positionAtCharOffset } from '../../client/speech/read-aloud/segments.ts';
import type { VoiceMemo } from './useVoiceMemo.ts';

const words = new Intl.Segmenter(undefined, { granularity: 'word' });

/** The word at an offset, with the punctuation that hangs on it. */
function wordAt(text: string, offset: number): { start: number; end: number } {
  // Only the surroundings are cut into words: the text may be long, and this runs while it plays.
  const from = Math.max(0, text.lastIndexOf(' ', Math.max(0, offset - 40)));
  const around = text.slice(from, offset + 80);
  const found = words.segment(around).containing(offset - from);
  if (!found) return { start: offset, end: offset };
  const start = from + found.index;
  const end = start + found.segment.length;
  if (!found.isWordLike) return { start, end: start };
  return { start, end: end + (/^[^\s\p{L}\p{N}]*/u.exec(text.slice(end, end + 4))?.[0].length ?? 0) };
}

/** Where in the whole text a click fell. */
function offsetOfClick({ currentTarget, clientX, clientY }: MouseEvent<HTMLElement>): number | null {
  const caret = document.caretPositionFromPoint(clientX, clientY);
  if (!caret || !currentTarget.contains(caret.offsetNode)) return null;
  const before = document.createRange();
  before.setStart(currentTarget, 0);
  before.setEnd(caret.offsetNode, caret.offset);
  return before.toString().length;
}

/** What has been spoken is bright. A press on a word goes there; by keyboard, the waveform does the same. */
export function KaraokeText({ memo }: { memo: VoiceMemo }) {
  const { text, segments, status } = memo;
  if (status === 'idle')
    return (
      <p className="tamb-voice-memo__karaoke" dir="auto" data-still>
        {text}
      </p>
    );
  const { start, end } = wordAt(text, charOffsetAtPosition(segments, memo.positionMs));
  const seek = (event: MouseEvent<HTMLElement>) => {
    const offset = document.getSelection()?.isCollapsed === false ? null : offsetOfClick(event);
    const last = segments.at(-1)?.end ?? 0;
    if (offset !== null && offset < last)
      memo.seek(positionAtCharOffset(segments, wordAt(text, offset).start));
  };
  return (
    <p className="tamb-voice-memo__karaoke" dir="auto" data-karaoke onClick={seek}>
      <span data-spoken>{text.slice(0, start)}</span>
      <mark>{text.slice(start, end)}</mark>
      {text.slice(end)}
    </p>
  );
}
