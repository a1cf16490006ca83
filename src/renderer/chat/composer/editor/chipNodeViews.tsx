import type { NodeViewRenderer } from '@tiptap/core';
import { useSyncExternalStore } from 'react';
import { createPortal } from 'react-dom';
import { createListeners } from '../../../../foundation/ports/listeners.ts';
import { type ReferenceType, referenceKinds } from '../../../client/rich-text/referenceNodes.ts';
import { type RichTextAttrs, validateRichTextAttrs } from '../../../client/rich-text/richTextDoc.ts';
import { ReferenceNodeChip } from '../../rich-text/ReferenceNodeChip.tsx';

interface PlacedChip {
  key: number;
  dom: HTMLElement;
  type: ReferenceType;
  attrs: RichTextAttrs;
  isSelected: boolean;
}

export type ChipViews = ReturnType<typeof createChipViews>;

/** The editor places an empty span for each reference, and React draws the chip into it. */
export function createChipViews() {
  const listeners = createListeners();
  let chips: readonly PlacedChip[] = [];
  let nextKey = 0;
  const publish = (next: readonly PlacedChip[]) => {
    chips = next;
    listeners.tell();
  };

  const nodeViewOf =
    (type: ReferenceType): NodeViewRenderer =>
    ({ node }) => {
      const dom = document.createElement('span');
      dom.className = 'tamb-prompt-chip';
      dom.dataset.type = referenceKinds[type].dataType ?? '';
      const attrs = validateRichTextAttrs(node.attrs) ?? {};
      publish([...chips, { key: nextKey++, dom, type, attrs, isSelected: false }]);
      const select = (isSelected: boolean) =>
        publish(chips.map((chip) => (chip.dom === dom ? { ...chip, isSelected } : chip)));
      return {
        dom,
        ignoreMutation: ({ type: change }) => change !== 'selection',
        selectNode: () => select(true),
        deselectNode: () => select(false),
        destroy: () => publish(chips.filter((chip) => chip.dom !== dom)),
      };
    };
  return { nodeViewOf, get: () => chips, subscribe: listeners.add };
}

export function EditorChips({ views }: { views: ChipViews }) {
  return useSyncExternalStore(views.subscribe, views.get).map(({ key, dom, ...chip }) =>
    createPortal(<ReferenceNodeChip {...chip} isInteractive={false} />, dom, key),
  );
}
