import {
  segmentVoiceGraphemes,
  segmentVoiceWords,
  type TextSegment,
  UNSPACED_VOICE_SCRIPT,
} from './voiceWords.ts';

const SPACED_WORD_MS = 330;
const UNSPACED_CHARACTER_MS = 200;
/** What closes a word or its sentence, and no bracket or quote that opens the next. */
const TRAILING_SEPARATORS = /^[^\s\p{Ps}\p{Pi}]*/u;

interface WordUnit {
  text: string;
  start: number;
  isSpaced: boolean;
}

const isUnspaced = (text: string) => UNSPACED_VOICE_SCRIPT.test(text);
const endOf = ({ start, text }: WordUnit) => start + text.length;
const isSpoken = ({ text }: TextSegment) => /[\p{L}\p{N}]/u.test(text);

/** The units that take time to say: words, or characters of a script that writes no spaces. */
function voiceWordUnits(text: string): WordUnit[] {
  const units: WordUnit[] = [];
  for (const word of segmentVoiceWords(text).filter(isSpoken)) {
    if (!isUnspaced(word.text)) {
      units.push({ text: word.text, start: word.start, isSpaced: true });
      continue;
    }
    for (const grapheme of segmentVoiceGraphemes(word.text)) {
      const unit = { text: grapheme.text, start: word.start + grapheme.start };
      const before = units.at(-1);
      if (isUnspaced(unit.text)) units.push({ ...unit, isSpaced: false });
      else if (before?.isSpaced && endOf(before) === unit.start) before.text += unit.text;
      else units.push({ ...unit, isSpaced: true });
    }
  }
  if (units.length > 1) return units;
  return segmentVoiceGraphemes(text).flatMap((grapheme) =>
    grapheme.text.trim() ? [{ text: grapheme.text, start: grapheme.start, isSpaced: false }] : [],
  );
}

/** Splits an answer that was cut off into what the caller heard of it, and the rest. */
export function splitHeardTranscript(
  transcript: string,
  audioEndMs: number,
  totalAudioMs: number,
  stillGenerating = false,
): { heardPrefix: string; unheardSuffix: string } {
  const text = transcript.replaceAll(/\s+/g, ' ').trim();
  const unheard = { heardPrefix: '', unheardSuffix: text };
  if (![audioEndMs, totalAudioMs].every((ms) => Number.isFinite(ms) && ms > 0)) return unheard;
  const units = voiceWordUnits(text);
  if (units.length <= 1) return unheard;

  const estimateMs = units.reduce(
    (sum, { isSpaced }) => sum + (isSpaced ? SPACED_WORD_MS : UNSPACED_CHARACTER_MS),
    0,
  );
  const totalMs = stillGenerating ? Math.max(totalAudioMs, estimateMs) : totalAudioMs;
  if (!stillGenerating && audioEndMs >= totalMs) return { heardPrefix: text, unheardSuffix: '' };
  const share = Math.round(units.length * Math.min(1, audioEndMs / totalMs));
  const heard = Math.min(Math.max(share, 1), units.length - 1);
  const end = endOf(units[heard - 1]!);
  const gap = text.slice(end, units[heard]!.start);
  const cut = end + (TRAILING_SEPARATORS.exec(gap)?.[0].length ?? 0);
  return { heardPrefix: text.slice(0, cut).trim(), unheardSuffix: text.slice(cut).trim() };
}
