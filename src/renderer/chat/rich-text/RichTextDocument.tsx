import { Fragment, type ReactNode } from 'react';
import { isReferenceType } from '../../client/rich-text/referenceNodes.ts';
import type { RichTextDoc, RichTextNode } from '../../client/rich-text/richTextDoc.ts';
import { MessageCode } from '../code/MessageCode.tsx';
import '../markdown/prose.css';
import { proseVariables } from '../markdown/proseMeasures.ts';
import { withHonestLabels } from './honestLabels.ts';
import { withLinkedAddresses } from './linkedAddresses.ts';
import { applyRichTextMarks } from './marks.tsx';
import { ReferenceNodeChip } from './ReferenceNodeChip.tsx';
import './richText.css';

/** Where a node stands in its document. */
interface RichTextContext {
  /** The type of the nearest block around it. */
  parent: string | null;
  listDepth: { total: number; unordered: number };
}

const topContext: RichTextContext = { parent: null, listDepth: { total: 0, unordered: 0 } };
const blockTypes = [
  'paragraph',
  'heading',
  'bulletList',
  'orderedList',
  'listItem',
  'blockquote',
  'codeBlock',
];
const bullets = ['disc', 'circle', 'square'];
const numberings = ['decimal', 'lower-alpha', 'lower-roman'];

function contextWithin(type: string, outer: RichTextContext): RichTextContext {
  if (!blockTypes.includes(type)) return outer;
  const { total, unordered } = outer.listDepth;
  const isBullets = type === 'bulletList';
  return {
    parent: type,
    listDepth: {
      total: total + Number(isBullets || type === 'orderedList'),
      unordered: unordered + Number(isBullets),
    },
  };
}

function renderRichTextHeading(node: RichTextNode, children: ReactNode, key: string): ReactNode {
  const Heading = node.attrs?.level === 1 ? 'h1' : node.attrs?.level === 2 ? 'h2' : 'h3';
  return (
    <Heading key={key} dir="auto">
      {children}
    </Heading>
  );
}

const renderNodes = (
  nodes: readonly RichTextNode[],
  context: RichTextContext,
  keyPrefix: string,
): ReactNode[] =>
  withHonestLabels(withLinkedAddresses(nodes)).map((node, index) =>
    renderNode(node, context, `${keyPrefix}-${index}`),
  );

function renderNode(node: RichTextNode, context: RichTextContext, key: string): ReactNode {
  const { type, attrs = {}, content = [] } = node;
  if (isReferenceType(type)) return <ReferenceNodeChip key={key} type={type} attrs={attrs} />;
  const children = renderNodes(content, contextWithin(type, context), key);
  const { total, unordered } = context.listDepth;
  // A list takes its direction from its first words only if those have no `dir` of their own.
  const dir = context.parent === null ? 'auto' : undefined;
  switch (type) {
    case 'text':
      return applyRichTextMarks(node.text, node.marks ?? [], key);
    case 'hardBreak':
      return <br key={key} />;
    case 'paragraph':
      return (
        <p key={key} dir={dir}>
          {children.length > 0 ? children : <br />}
        </p>
      );
    case 'heading':
      return renderRichTextHeading(node, children, key);
    case 'bulletList':
      return (
        <ul key={key} dir={dir} style={{ listStyleType: bullets[unordered % bullets.length] }}>
          {children}
        </ul>
      );
    case 'orderedList':
      return (
        <ol
          key={key}
          dir={dir}
          start={attrs.start}
          style={{ listStyleType: numberings[(total - unordered) % numberings.length] }}
        >
          {children}
        </ol>
      );
    case 'listItem':
      return <li key={key}>{children}</li>;
    case 'blockquote':
      return (
        <blockquote key={key} dir={dir}>
          {children}
        </blockquote>
      );
    case 'codeBlock':
      return (
        <MessageCode
          key={key}
          code={content.map(({ text = '' }) => text).join('')}
          info=""
          isGrowing={false}
        />
      );
    default:
      return <Fragment key={key}>{children}</Fragment>;
  }
}

interface Placement {
  keyPrefix?: string;
  onUserBubble?: boolean;
}

/** A stored document, as `parseRichTextDoc` gives it. */
export const RichTextDocument = ({
  doc,
  keyPrefix = 'n',
  onUserBubble,
}: Placement & { doc: RichTextDoc }) => (
  <div
    className="tamb-markdown tamb-rich-text"
    style={proseVariables}
    data-on-user-bubble={onUserBubble || undefined}
  >
    {renderNodes(doc.content ?? [], topContext, keyPrefix)}
  </div>
);

export const RichTextQuote = ({
  nodes,
  keyPrefix = 'q',
  onUserBubble,
}: Placement & { nodes: readonly RichTextNode[] }) => (
  <blockquote className="tamb-rich-text-quote" dir="auto" data-on-user-bubble={onUserBubble || undefined}>
    <p>{renderNodes(nodes, topContext, keyPrefix)}</p>
  </blockquote>
);
