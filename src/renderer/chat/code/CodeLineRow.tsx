import { memo } from 'react';
import { RIGHT_TO_LEFT_LETTER } from '../../platform/input/readingDirection.ts';
import { fontStyleToCss } from './tokenizers/fontStyle.ts';
import type { CodeLine } from './tokenizers/tokenizer.ts';

export interface CodeLineRowProps {
  tokens: CodeLine;
  lineNumber: number;
  showLineNumbers: boolean;
  isHighlighted: boolean;
  guides: readonly number[];
  tabSize: number;
  wordWrap: boolean;
  isProse: boolean;
}

/** A row's text is its line and a line break, and nothing else: copying and finding read it. */
export const CodeLineRow = memo(function CodeLineRow(props: CodeLineRowProps) {
  const { tokens, lineNumber, showLineNumbers, isHighlighted, guides, tabSize, wordWrap, isProse } = props;
  const isMixed = !isProse && tokens.some(({ content }) => RIGHT_TO_LEFT_LETTER.test(content));
  return (
    <span className="ui-default-code__line" data-highlighted={isHighlighted ? '' : undefined}>
      {showLineNumbers && (
        <span className="ui-default-code__line-number" data-number={lineNumber} aria-hidden />
      )}
      <span
        className="ui-default-code__line-content"
        data-wrap={wordWrap ? '' : undefined}
        data-mixed={isMixed ? '' : undefined}
      >
        {guides.map((level) => (
          <span
            key={level}
            className="ui-default-code__guide"
            style={{ left: `${level * tabSize}ch` }}
            aria-hidden
          />
        ))}
        {tokens.map(({ col, className, color, fontStyle, content }) => (
          <span key={col} className={className} style={{ color, ...fontStyleToCss(fontStyle) }}>
            {content}
          </span>
        ))}
        {'\n'}
      </span>
    </span>
  );
});
