import { useMemo } from 'react';
import { CodeFrame } from './CodeFrame.tsx';
import { readFenceInfo } from './codeFence.ts';
import { CopyCodeButton } from './CopyCodeButton.tsx';
import { type HostSchedulers, mapTokenizationMode, type TokenizationMode } from './decideTokenization.ts';
import { type CodeViewOptions, DefaultCode } from './DefaultCode.tsx';
import { FileTypeGlyph } from './FileTypeGlyph.tsx';
import type { CodeSurface } from './settle/settleMount.ts';
import { useCodeHighlightSettle } from './settle/useCodeHighlightSettle.ts';
import { CodeHighlighterProvider } from './tokenizers/tokenizerContext.tsx';

export interface CodeBlockProps extends CodeViewOptions, HostSchedulers {
  code: string;
  /** The info text of a fence: a language, or a reference to a file. */
  info: string;
  /** Name of the place where the block is shown, for its timing report. */
  surface: CodeSurface;
  /** More of the code is to come. */
  isGrowing?: boolean;
  tokenizationMode?: TokenizationMode;
  /** Even one line can keep a grammar busy for seconds, so leave this on for code that others wrote. */
  workerAllowed?: boolean;
}

export const CodeBlock = (props: CodeBlockProps) => (
  <CodeHighlighterProvider>
    <FramedCode {...props} />
  </CodeHighlighterProvider>
);

function FramedCode(props: CodeBlockProps) {
  const {
    code,
    info,
    surface,
    isGrowing,
    tokenizationMode,
    workerAllowed = true,
    scheduleWarmup,
    scheduleApply,
    ...view
  } = props;
  const fence = useMemo(() => readFenceInfo(info), [info]);
  const { language, reference } = fence;
  // The wait for a growing block's first colour is the stream's, not the highlighter's.
  const trackLines = useCodeHighlightSettle(isGrowing ? null : { surface, code, language });

  return (
    <CodeFrame
      fence={fence}
      isGrowing={isGrowing}
      glyph={reference && <FileTypeGlyph name={reference.filePath} size="sm" />}
      // Copied while it grows, half of the code would pass for all of it.
      action={!isGrowing && <CopyCodeButton code={code} />}
    >
      <DefaultCode
        {...view}
        {...mapTokenizationMode(tokenizationMode, workerAllowed, { scheduleWarmup, scheduleApply })}
        ref={trackLines}
        code={code}
        language={language}
        firstLineNumber={reference?.startLine ?? 1}
      />
    </CodeFrame>
  );
}
