import { LazyCodeBlock } from './LazyCodeBlock.tsx';
import { isDiagramFence } from '../diagrams/diagramFence.ts';
import { DiagramView } from '../diagrams/DiagramView.tsx';

export interface MessageCodeProps {
  code: string;
  /** What follows the opening fence; its first word names the language. */
  info: string;
  /** The closing fence is still to come. */
  isGrowing: boolean;
}

/** Indent guides stand one step apart. */
const indentStepOf = (code: string) => (/^ {2}\S/m.test(code) ? 2 : 4);

/** Every block of code in a message is drawn here. */
export function MessageCode({ code, info, isGrowing }: MessageCodeProps) {
  const codeBlock = (
    <LazyCodeBlock
      code={code}
      info={info}
      isGrowing={isGrowing}
      surface="message"
      tokenizationMode="worker"
      showLineNumbers
      tabSize={indentStepOf(code)}
    />
  );
  return isDiagramFence(info) && !isGrowing ? <DiagramView code={code} fallback={codeBlock} /> : codeBlock;
}
