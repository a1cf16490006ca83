import { type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { listStylesOf } from '../../../foundation/model/bots/listStyles.ts';
import { bidiIsolated } from '../../chat/cards/travel/resultTexts.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** The index of the first text that fits the line, else that of the last. */
function fittingIndexOf(line: HTMLElement, candidates: readonly string[]): number {
  if (line.clientWidth === 0 || candidates.length < 2) return 0;
  const probe = line.appendChild(document.createElement('span'));
  probe.className = 'tamb-name-summary__probe';
  const index = candidates.findIndex((candidate) => {
    probe.textContent = candidate;
    return probe.offsetWidth <= line.clientWidth;
  });
  probe.remove();
  return index === -1 ? candidates.length - 1 : index;
}

const MOST_ICONS = 3;

interface NameSummaryProps {
  names: readonly string[];
  /** Icons of the named items, in the same order. */
  icons?: readonly ReactNode[] | undefined;
  emptyLabel: string;
}

/** Icons of the first, as many names as there is room for, and a count of the rest. */
export function NameSummary({ names, icons = [], emptyLabel }: NameSummaryProps) {
  const texts = useTexts();
  const line = useRef<HTMLSpanElement>(null);
  const [index, setIndex] = useState(0);
  const joined = names.join('\0');
  const candidates = useMemo(() => {
    const all = joined === '' ? [] : joined.split('\0').map(bidiIsolated);
    const { join } = listStylesOf(texts.locale).secondary;
    return all.map((_, count) =>
      join(count === 0 ? all : [...all.slice(0, -count), texts.say(text.more, { count })]),
    );
  }, [joined, texts]);
  useLayoutEffect(() => {
    const element = line.current!;
    const observer = new ResizeObserver(() => setIndex(fittingIndexOf(element, candidates)));
    observer.observe(element);
    return () => observer.disconnect();
  }, [candidates]);
  return (
    <>
      {icons.length > 0 && (
        <span className="tamb-name-summary__icons" aria-hidden>
          {icons.slice(0, MOST_ICONS)}
        </span>
      )}
      <span ref={line} className="tamb-name-summary" title={index > 0 ? candidates[0] : undefined}>
        {candidates[index] ?? emptyLabel}
      </span>
    </>
  );
}
