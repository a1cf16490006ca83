import { type MouseEvent, useLayoutEffect, useRef } from 'react';
import { charOffsetAtPosition, positionAtCharOffset } from '../../client/speech/playback/segments.ts';
import { ScrollArea } from '../../platform/ui-kit/scroll-area/ScrollArea.tsx';
import type { VoiceMemo } from './useVoiceMemo.ts';

const MOST_HEIGHT_PX = 168;
/** The last line fades while more text follows. */
const FADE_PX = 20;

const words = new Intl.Segmenter(undefined, { granularity: 'word' });

/** The word that is spoken at an offset, with the punctuation that hangs on it. A pause still belongs to the last one. */
function wordAt(text: string, offset: number): { start: number; end: number } {
  // Only the surroundings are cut into words: the text may be long, and this runs while it plays.
  const from = Math.max(0, text.lastIndexOf(' ', Math.max(0, offset - 40)));
  let word = { start: offset, end: offset };
  for (const { index, segment, isWordLike } of words.segment(text.slice(from, offset + 80))) {
    const start = from + index;
    if (start > offset) break;
    if (isWordLike) word = { start, end: start + segment.length };
  }
  const { start, end } = word;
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

/** Shows the text that is read aloud. While it plays, what has been spoken is bright. */
export const KaraokeText = ({ memo }: { memo: VoiceMemo }) => (
  <ScrollArea maxHeight={MOST_HEIGHT_PX}>
    {memo.status === 'idle' || memo.status === 'failed' ? (
      <p className="tamb-voice-memo__karaoke" dir="auto" data-still>
        {memo.text}
      </p>
    ) : (
      <SpokenText memo={memo} />
    )}
  </ScrollArea>
);

/** A press on a word goes there; by keyboard, the waveform does the same. */
function SpokenText({ memo }: { memo: VoiceMemo }) {
  const { text, segments } = memo;
  const mark = useRef<HTMLElement>(null);
  const { start, end } = wordAt(text, charOffsetAtPosition(segments, memo.positionMs));
  useLayoutEffect(() => {
    const word = mark.current;
    const frame = word?.closest('.ui-scroll-area__viewport');
    if (!word || !frame) return;
    const isInView =
      word.offsetTop >= frame.scrollTop &&
      word.offsetTop + word.offsetHeight <= frame.scrollTop + frame.clientHeight - FADE_PX;
    if (!isInView) frame.scrollTop = word.offsetTop - frame.clientHeight / 3;
  }, [start]);
  const seek = (event: MouseEvent<HTMLElement>) => {
    const offset = document.getSelection()?.isCollapsed === false ? null : offsetOfClick(event);
    const last = segments.at(-1)?.end ?? 0;
    if (offset !== null && offset < last)
      memo.seek(positionAtCharOffset(segments, wordAt(text, offset).start));
  };
  return (
    <p className="tamb-voice-memo__karaoke" dir="auto" data-karaoke onClick={seek}>
      <span data-spoken>{text.slice(0, start)}</span>
      <mark ref={mark}>{text.slice(start, end)}</mark>
      {text.slice(end)}
    </p>
  );
}
