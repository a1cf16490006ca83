import { createElement, type ReactNode, useMemo } from 'react';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { type SignatureNode, signatureNodesOf } from './signatureNodes.ts';

function draw(node: SignatureNode, key: number): ReactNode {
  switch (node.kind) {
    case 'text':
      return node.text;
    case 'break':
      return <br key={key} />;
    case 'image':
      return (
        <img
          key={key}
          src={node.src}
          alt={node.alt}
          width={node.width}
          height={node.height}
          referrerPolicy="no-referrer"
        />
      );
    case 'element':
      return createElement(node.tag, { key }, node.children.map(draw));
  }
}

export function SignatureView({ html, onRemove }: { html: string; onRemove?: () => void }) {
  const say = useTranslate();
  const nodes = useMemo(() => signatureNodesOf(html), [html]);
  if (nodes.length === 0) return null;
  return (
    <div className="tamb-draft__signature">
      <div dir="auto">{nodes.map(draw)}</div>
      {onRemove && (
        <IconButton
          icon="x"
          size="sm"
          variant="ghost"
          aria-label={say(text.removeSignature)}
          onClick={onRemove}
        />
      )}
    </div>
  );
}
