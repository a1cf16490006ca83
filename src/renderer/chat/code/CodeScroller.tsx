import type { ReactNode, Ref } from 'react';
import { proseMeasures } from '../markdown/proseMeasures.ts';
import './code.css';

interface CodeScrollerProps {
  lineCount: number;
  firstLineNumber: number;
  showLineNumbers: boolean;
  tabSize: number;
  wordWrap: boolean;
  ref?: Ref<HTMLPreElement> | undefined;
  children: ReactNode;
}

/** The room below the last line. A scrollbar appears within it, and so moves nothing. */
const FOOT_PX = 12;

/** The box around the lines. Its size follows from their count alone, whatever is drawn in it. */
export function CodeScroller(props: CodeScrollerProps) {
  const { lineCount, firstLineNumber, showLineNumbers, tabSize, wordWrap } = props;
  const digits = Math.max(2, String(firstLineNumber + lineCount - 1).length);
  const variables = {
    '--ui-default-code-tab-size': tabSize,
    '--ui-default-code-line-inset': showLineNumbers ? `calc(${digits}ch + 22px)` : undefined,
  };
  const size = wordWrap
    ? { paddingBottom: FOOT_PX }
    : { height: lineCount * proseMeasures.codeLinePx + FOOT_PX };
  return (
    <pre
      ref={props.ref}
      className="ui-default-code"
      tabIndex={0}
      data-wrap={wordWrap ? '' : undefined}
      style={{ ...variables, ...size, lineHeight: `${proseMeasures.codeLinePx}px` }}
    >
      {props.children}
    </pre>
  );
}
