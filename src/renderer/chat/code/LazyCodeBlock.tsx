import { lazyModule } from '../../platform/lazyModule.tsx';
import type { CodeBlockProps } from './CodeBlock.tsx';
import { CodeFrame } from './CodeFrame.tsx';
import { readFenceInfo } from './codeFence.ts';
import { CodeScroller } from './CodeScroller.tsx';
import { splitLines } from './tokenizers/plainTokenizer.ts';

const MOST_WAITING_LINES = 2000;

/** The text in the place, and with the size, that the real block will give it. */
function WaitingCodeBlock({
  code,
  info,
  isGrowing,
  showLineNumbers = false,
  tabSize = 4,
  wordWrap = false,
}: CodeBlockProps) {
  const fence = readFenceInfo(info);
  const lines = splitLines(code);
  return (
    <CodeFrame fence={fence} isGrowing={isGrowing}>
      <CodeScroller
        lineCount={lines.length}
        firstLineNumber={fence.reference?.startLine ?? 1}
        showLineNumbers={showLineNumbers}
        tabSize={tabSize}
        wordWrap={wordWrap}
      >
        <code data-waiting="">{lines.slice(0, MOST_WAITING_LINES).join('\n')}</code>
      </CodeScroller>
    </CodeFrame>
  );
}

export const codeBlockModule = lazyModule(() => import('./CodeBlock.tsx'));

/** The code block for everything outside this folder; it loads on first use. */
export const LazyCodeBlock = codeBlockModule.component<CodeBlockProps>(
  (module) => module.CodeBlock,
  WaitingCodeBlock,
);
