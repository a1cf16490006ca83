import type { Editor } from '@tiptap/core';
import type { Transaction } from '@tiptap/pm/state';
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react';
import { createPortal } from 'react-dom';
import { createTaskBoundaryPolicy } from '../../../foundation/timing/taskBoundary.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { anchorOfRange } from '../../platform/overlays/anchor.ts';
import { positionAnchoredPopup } from '../../platform/overlays/anchoredPopup.ts';
import { findOverlayLayer } from '../../platform/overlays/overlayLayer.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { applyLink, type DocumentToolbarModel, movedLink } from './documentToolbar.ts';
import { LinkEditorField } from './LinkEditorField.tsx';
import { text } from './messages.ts';
import { SelectionTooltip, TOOLTIP } from './SelectionTooltip.tsx';
import { hasTextSelected } from './selectionTooltipKeybindings.ts';

const focusMoved = createTaskBoundaryPolicy({ name: 'document-toolbar-blur' });

const GAP_PX = 6;

export interface DocumentToolbarProps {
  editor: Editor;
  toolbar: DocumentToolbarModel;
  /** The element in which the text scrolls. */
  scroller: { readonly current: HTMLElement | null };
}

/** Shows the tooltip while text is selected, and nobody is still dragging. */
export function DocumentToolbar({ editor, toolbar, scroller }: DocumentToolbarProps) {
  const link = useStore(toolbar.link);
  const isPressed = usePressed(editor);
  const hasActions = () => toolbar.actionsFor(editor).some(({ hidden }) => !hidden);
  const [hasLeft, setHasLeft] = useState(false);
  const selected = useSyncExternalStore(
    (notify) => {
      const isElsewhere = () =>
        !editor.isFocused && !document.activeElement?.closest(`[data-component="${TOOLTIP}"]`);
      const onChange = () => {
        // A search selects what it finds while the user is still in its field.
        setHasLeft(isElsewhere());
        notify();
      };
      editor.on('transaction', notify);
      editor.on('selectionUpdate', onChange);
      editor.on('focus', onChange);
      const onBlur = () =>
        // What takes the focus may do so a moment later.
        focusMoved.arm(() => isElsewhere() && setHasLeft(true));
      editor.on('blur', onBlur);
      return () => {
        editor.off('transaction', notify);
        editor.off('selectionUpdate', onChange);
        editor.off('focus', onChange);
        editor.off('blur', onBlur);
      };
    },
    () => {
      const { from, to } = editor.state.selection;
      return hasTextSelected(editor) && hasActions() ? `${from} ${to}` : null;
    },
  );
  if (!link && (selected === null || isPressed || hasLeft)) return null;
  return (
    <PlacedTooltip
      key={link ? 'link' : 'actions'}
      place={link ? `${link.from} ${link.to}` : (selected ?? '')}
      {...{ editor, toolbar, scroller }}
      onLeave={() => setHasLeft(true)}
    />
  );
}

function usePressed(editor: Editor): boolean {
  const [isPressed, setPressed] = useState(false);
  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    editor.view.dom.addEventListener('pointerdown', () => setPressed(true), { signal });
    document.addEventListener('pointerup', () => setPressed(false), { signal });
    document.addEventListener('pointercancel', () => setPressed(false), { signal });
    return () => listening.abort();
  }, [editor]);
  return isPressed;
}

function PlacedTooltip(props: DocumentToolbarProps & { place: string; onLeave(): void }) {
  const { editor, toolbar, scroller, place, onLeave } = props;
  const say = useTranslate();
  const element = useRef<HTMLDivElement>(null);
  const link = useStore(toolbar.link);

  useLayoutEffect(() => {
    const tooltip = element.current;
    const [from = 0, to = 0] = place.split(' ').map(Number);
    if (!tooltip || to > editor.state.doc.content.size) return undefined;
    const range = document.createRange();
    const [start, end] = [editor.view.domAtPos(from, 1), editor.view.domAtPos(to, -1)];
    range.setStart(start.node, start.offset);
    range.setEnd(end.node, end.offset);
    return positionAnchoredPopup(tooltip, anchorOfRange(range), {
      side: 'top',
      gapPx: GAP_PX,
      strategy: 'fixed',
      ...(scroller.current && { obscuredWithin: scroller.current }),
    });
  }, [editor, place, scroller]);
  const hide = useEffectEvent(onLeave);
  useEffect(
    () =>
      toolbar.noteShown({
        takeFocus() {
          const first = element.current?.querySelector<HTMLElement>('button:not(:disabled)');
          first?.focus();
          return Boolean(first);
        },
        hide: () => hide(),
      }),
    [toolbar],
  );

  useEffect(() => {
    // Others may change the text while the user types the address.
    const follow = ({ transaction }: { transaction: Transaction }) => {
      const before = toolbar.link.get();
      if (before && transaction.docChanged) toolbar.link.set(movedLink(before, transaction));
    };
    editor.on('transaction', follow);
    return () => void editor.off('transaction', follow);
  }, [editor, toolbar]);

  return createPortal(
    <SelectionTooltip
      ref={element}
      actions={toolbar.actionsFor(editor).filter(({ hidden }) => !hidden)}
      aria-label={say(text.toolbar)}
      editor={editor}
      onFocusLeave={onLeave}
    >
      {link && (
        <LinkEditorField
          initialHref={link.href}
          onSubmit={(href) => {
            const isTaken = applyLink(editor, link, href);
            if (isTaken) toolbar.link.set(null);
            return isTaken;
          }}
          onCancel={(refocusEditor) => {
            toolbar.link.set(null);
            if (refocusEditor) editor.commands.focus();
          }}
        />
      )}
    </SelectionTooltip>,
    // Inside the stage that holds the text, if any: it shuts out what lies outside of it.
    editor.view.dom.closest('[aria-modal="true"]') ?? findOverlayLayer(),
  );
}
