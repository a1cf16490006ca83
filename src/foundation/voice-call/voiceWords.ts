export interface TextSegment {
  text: string;
  start: number;
  isWord: boolean;
}

const words = new Intl.Segmenter(undefined, { granularity: 'word' });
const graphemes = new Intl.Segmenter();

const segmentsBy =
  (segmenter: Intl.Segmenter) =>
  (text: string): TextSegment[] =>
    Array.from(segmenter.segment(text), ({ segment, index, isWordLike }) => ({
      text: segment,
      start: index,
      isWord: isWordLike === true,
    }));

/** Spaces and punctuation are segments too. */
export const segmentVoiceWords = segmentsBy(words);
export const segmentVoiceGraphemes = segmentsBy(graphemes);

/** A character of a script that writes no spaces between words. */
export const UNSPACED_VOICE_SCRIPT =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;
