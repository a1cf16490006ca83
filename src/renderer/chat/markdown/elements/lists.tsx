import type { ReactNode } from 'react';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { text } from '../messages.ts';
import { childElements } from '../steps/treeWalk.ts';
import type { NodeProps } from './nodeProps.ts';

/** A list's indent has room for two digits. */
const orderedMarkerExtraCh = (start: number, count: number): number =>
  Math.max(0, String(start + count - 1).length - 2);

export interface MarkdownListProps {
  /** The first number; null for bullets. */
  start: number | null;
  count: number;
  children: ReactNode;
}

export function MarkdownList({ start, count, children }: MarkdownListProps) {
  if (start === null) return <ul dir="auto">{children}</ul>;
  const extraCh = orderedMarkerExtraCh(start, count);
  return (
    <ol dir="auto" start={start} style={extraCh > 0 ? { marginInlineStart: `${extraCh}ch` } : undefined}>
      {children}
    </ol>
  );
}

export const NestedList = ({ node, children }: NodeProps) => (
  <MarkdownList
    start={node?.tagName === 'ol' ? Number(node.properties.start ?? 1) : null}
    count={childElements(node).length}
  >
    {children}
  </MarkdownList>
);

export function MarkdownCheckbox({ checked = false }: { checked?: boolean | undefined }) {
  const say = useTranslate();
  return (
    <span
      role="checkbox"
      aria-checked={checked}
      aria-disabled
      aria-label={say(text.done)}
      className="tamb-markdown-checkbox"
      data-copy-text={checked ? '[x]' : '[ ]'}
    >
      {checked && <Icon name="check" variant="filled" size={10} />}
    </span>
  );
}
