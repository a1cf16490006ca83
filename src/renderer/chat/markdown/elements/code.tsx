import { useContext } from 'react';
import { PathRuns } from '../../references/FilePathChip.tsx';
import { TrustedSourceContext } from '../markdownContext.tsx';
import { childElements, textOf } from '../steps/treeWalk.ts';
import { MessageCode } from '../../code/MessageCode.tsx';
import type { NodeProps } from './nodeProps.ts';

export function MarkdownCode({ node, children }: NodeProps) {
  const isTrusted = useContext(TrustedSourceContext);
  const text = textOf(node);
  const mayHoldPaths = isTrusted && node?.data?.context?.parentTag !== 'a' && text.includes('/');
  return (
    <code className="tamb-inline-code" dir="ltr">
      {mayHoldPaths ? <PathRuns text={text} /> : children}
    </code>
  );
}

export function MarkdownPre({ node }: NodeProps) {
  const [code] = childElements(node, 'code');
  const language = String(code?.properties.className ?? '').replace(/^language-/, '');
  return (
    <MessageCode
      code={textOf(code).replace(/\n$/, '')}
      info={[language, code?.data?.meta].filter(Boolean).join(' ')}
      isGrowing={node?.data?.context?.isGrowing === true}
    />
  );
}
