import { useState } from 'react';
import { KitVisuallyHidden } from '../../overlays/announcer.tsx';
import './KitAnimatedText.css';

export interface KitAnimatedTextProps {
  value: number;
  /** How the number is written. */
  text: string;
}

interface Shown extends KitAnimatedTextProps {
  previous: string | undefined;
  isRising: boolean;
  change: number;
}

/** A number whose digits roll when it changes. */
export function KitAnimatedText({ value, text }: KitAnimatedTextProps) {
  const [shown, setShown] = useState<Shown>({ value, text, previous: undefined, isRising: true, change: 0 });
  if (text !== shown.text) {
    setShown({
      value,
      text,
      previous: shown.text,
      isRising: value >= shown.value,
      change: shown.change + 1,
    });
  }
  // An amount that is written from right to left would come apart, since its digits still run from left to right.
  if (shown.text.includes('\u200f')) return shown.text;
  const width = Math.max(shown.text.length, shown.previous?.length ?? 0);
  const now = shown.text.padStart(width);
  const before = shown.previous?.padStart(width);
  return (
    <span className="tamb-kit-animated-text">
      {/* Screen readers, copies and searches get the whole number. */}
      <KitVisuallyHidden>{shown.text}</KitVisuallyHidden>
      <span data-direction={shown.isRising ? 'rise' : 'drop'} aria-hidden>
        {Array.from(now, (character, index) => (
          // Digits line up from the right, so a place keeps its digit when the number grows longer.
          <Place key={width - 1 - index} now={character} before={before?.[index]} change={shown.change} />
        ))}
      </span>
    </span>
  );
}

function Place({ now, before, change }: { now: string; before: string | undefined; change: number }) {
  const isChanged = before !== undefined && before !== now;
  if (!isChanged) return now === ' ' ? null : <span key="still" data-glyph={now} />;
  return (
    <span>
      {before !== ' ' && <span key={`out-${change}`} data-moves="out" data-glyph={before} />}
      {now !== ' ' && <span key={`in-${change}`} data-moves="in" data-glyph={now} />}
    </span>
  );
}
