import type { AnyExtension } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { useState } from 'react';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import type { DocumentContext } from '../documentContext.ts';
import { text } from '../messages.ts';
import type { DocumentMedia } from '../markdown/image.ts';
import type { NodePortals } from '../nodePortals.tsx';
import { DataFenceNode } from './dataFenceNode.ts';
import { PictureSources } from './pictureSources.ts';
import { defaultRenderers, type FenceRenderers } from './renderers.tsx';
import './blocks.css';

export interface DataFenceBundleOptions {
  portals: NodePortals;
  context: CellView<DocumentContext>;
  media: CellView<DocumentMedia>;
  renderers?: FenceRenderers;
  showSourceToggle?: boolean;
}

/** Blocks of data, drawn as charts and lists. Their text stays in the document, and can be edited below them. */
export function dataFence({
  portals,
  context,
  media,
  renderers = defaultRenderers,
  showSourceToggle = true,
}: DataFenceBundleOptions): { name: string; extensions: AnyExtension[] } {
  const view = ({ node: first }: { node: Node }) => {
    const dom = document.createElement('div');
    const drawing = document.createElement('div');
    const body = document.createElement('pre');
    dom.className = 'tamb-data-block';
    dom.dataset.rteProseBoundary = '';
    drawing.contentEditable = 'false';
    body.hidden = true;
    dom.append(drawing, body);
    const draw = (node: Node) => {
      dom.dataset.dataFence = String(node.attrs.kind);
      return (
        <PictureSources value={media}>
          <FenceDrawing
            kind={String(node.attrs.kind)}
            meta={String(node.attrs.meta)}
            source={node.textContent}
            context={context}
            renderers={renderers}
            onToggle={showSourceToggle ? (isExpanded) => (body.hidden = !isExpanded) : undefined}
          />
        </PictureSources>
      );
    };
    const portal = portals.open(drawing, draw(first));
    return {
      dom,
      contentDOM: body,
      update(node: Node) {
        if (node.type !== first.type) return false;
        portal.draw(draw(node));
        return true;
      },
      // Showing or hiding the text changes nothing in it.
      ignoreMutation: ({ target, type }: { target: globalThis.Node; type: string }) =>
        type !== 'selection' && (!body.contains(target) || (type === 'attributes' && target === body)),
      stopEvent: ({ target }: Event) => target instanceof globalThis.Node && drawing.contains(target),
      destroy: portal.remove,
    };
  };
  const node = DataFenceNode.extend({ addNodeView: () => view }).configure({ renderers, showSourceToggle });
  return { name: 'dataFence', extensions: [node] };
}

function FenceDrawing({
  context,
  renderers,
  onToggle,
  ...data
}: {
  kind: string;
  meta: string;
  source: string;
  context: CellView<DocumentContext>;
  renderers: FenceRenderers;
  onToggle: ((isExpanded: boolean) => void) | undefined;
}) {
  const say = useTranslate();
  const { editable } = useStore(context);
  const [isExpanded, setIsExpanded] = useState(false);
  const Renderer = Object.hasOwn(renderers, data.kind) ? renderers[data.kind] : undefined;
  const toggle = () => {
    setIsExpanded(!isExpanded);
    onToggle?.(!isExpanded);
  };
  return (
    <>
      {Renderer ? (
        <Renderer {...data} editable={editable} />
      ) : (
        <p className="tamb-data-block__label">{say(text.noRenderer, { kind: data.kind })}</p>
      )}
      {onToggle && (
        <button type="button" className="tamb-data-block__toggle" aria-expanded={isExpanded} onClick={toggle}>
          {say(isExpanded ? text.hideData : editable ? text.editData : text.showData)}
        </button>
      )}
    </>
  );
}
