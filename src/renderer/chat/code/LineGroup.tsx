import { memo } from 'react';
import { proseMeasures } from '../markdown/proseMeasures.ts';
import { CodeLineRow } from './CodeLineRow.tsx';
import { NO_GUIDES } from './indentGuides.ts';
import { textOfLine } from './tokenizers/plainTokenizer.ts';
import type { TokenizedCode } from './tokenizers/tokenizer.ts';

export interface RowSettings {
  firstLineNumber: number;
  showLineNumbers: boolean;
  /** Numbers of the highlighted lines, as they are shown. */
  highlightedLines: ReadonlySet<number> | undefined;
  tabSize: number;
  wordWrap: boolean;
  /** Whether this is prose, whose sentences run on across coloured parts. */
  isProse: boolean;
}

interface LineGroupProps {
  start: number;
  lines: TokenizedCode;
  /** Null outside the line window. */
  guides: readonly (readonly number[])[] | null;
  settings: RowSettings;
}

const hasSameItems = (one: readonly unknown[] | null, other: readonly unknown[] | null) =>
  one && other
    ? one.length === other.length && one.every((item, index) => item === other[index])
    : one === other;

/**
 * Neighbouring lines. Outside the line window they are no rows but one text, which the browser doesn't lay out:
 * so a selection across the block copies all of it, and a search finds all of it.
 */
export const LineGroup = memo(
  function LineGroup({ start, lines, guides, settings }: LineGroupProps) {
    const { firstLineNumber, highlightedLines, ...row } = settings;
    if (!guides)
      return (
        <span
          className="ui-default-code__group"
          data-start={start}
          data-folded=""
          data-wrap={row.wordWrap ? '' : undefined}
          style={{ containIntrinsicHeight: lines.length * proseMeasures.codeLinePx }}
        >
          {`${lines.map(textOfLine).join('\n')}\n`}
        </span>
      );
    return (
      <span className="ui-default-code__group" data-start={start}>
        {lines.map((tokens, index) => (
          <CodeLineRow
            {...row}
            key={index}
            tokens={tokens}
            lineNumber={firstLineNumber + start + index}
            isHighlighted={highlightedLines?.has(firstLineNumber + start + index) ?? false}
            guides={guides[index] ?? NO_GUIDES}
          />
        ))}
      </span>
    );
  },
  (before, after) =>
    before.start === after.start &&
    before.settings === after.settings &&
    hasSameItems(before.lines, after.lines) &&
    hasSameItems(before.guides, after.guides),
);
