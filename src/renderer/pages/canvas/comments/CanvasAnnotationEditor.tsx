import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { placeCaretAtEnd } from '../../../platform/behaviours/placeCaretAtEnd.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { canvasElementLabel } from '../elementLabel.ts';
import { text } from './messages.ts';
import { anchorOf, fitInto, type Place, placeAnnotationMarker } from './placement.ts';
import type { CanvasDesign } from './useCanvasDesign.ts';
import './design.css';
import { isComposingKey } from '../../../platform/input/composingKey.ts';

interface CanvasAnnotationEditorProps {
  design: Pick<CanvasDesign, 'editing' | 'writing' | 'rects' | 'write' | 'save' | 'cancel' | 'remove'>;
}

/** Changes an existing comment, or writes one on what was just picked. */
export function CanvasAnnotationEditor({ design }: CanvasAnnotationEditorProps) {
  const { editing, writing, rects } = design;
  if (!writing) return null;
  const { selection, note } = writing;
  const anchor = (editing && placeAnnotationMarker(editing, rects.get(editing.id))) ?? anchorOf(selection);
  return (
    <NoteEditor
      key={editing?.id ?? JSON.stringify(selection)}
      anchor={anchor}
      label={canvasElementLabel(selection)}
      note={note}
      onWrite={design.write}
      onSave={design.save}
      onCancel={design.cancel}
      onRemove={editing ? design.remove : undefined}
    />
  );
}

function NoteEditor(props: {
  anchor: Place;
  label: string;
  note: string;
  onWrite(note: string): void;
  onSave(): void;
  onCancel(): void;
  onRemove: (() => void) | undefined;
}) {
  const { label, note, onWrite, onCancel, onSave, onRemove } = props;
  const { left, top } = props.anchor;
  const say = useTranslate();
  const editor = useRef<HTMLFormElement>(null);
  const isEmpty = note.trim() === '';
  useLayoutEffect(() => {
    const { offsetWidth: width, offsetHeight: height, offsetParent, style } = editor.current!;
    if (!offsetParent) return;
    const { clientWidth, clientHeight } = offsetParent;
    const place = fitInto(
      { left: left + 12, top },
      { width, height },
      { width: clientWidth, height: clientHeight },
    );
    Object.assign(style, { left: `${place.left}px`, top: `${place.top}px` });
  }, [left, top]);

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || isComposingKey(event.nativeEvent)) return;
    event.preventDefault();
    if (!isEmpty) onSave();
  };
  return (
    <form
      ref={editor}
      className="tamb-canvas-note"
      onSubmit={(event) => {
        event.preventDefault();
        onSave();
      }}
    >
      <KitText level="caption" color="tertiary" truncate>
        {label}
      </KitText>
      <textarea
        ref={placeCaretAtEnd}
        autoFocus
        dir="auto"
        rows={3}
        maxLength={2000}
        aria-label={label ? say(text.commentOn, { label }) : say(text.commentHere)}
        placeholder={say(text.commentPlaceholder)}
        value={note}
        onChange={({ target }) => onWrite(target.value)}
        onKeyDown={onKeyDown}
      />
      <div>
        {onRemove && <IconButton size="sm" icon="trash" aria-label={say(text.remove)} onClick={onRemove} />}
        <Button size="sm" variant="ghost" onClick={onCancel}>
          {say(text.cancel)}
        </Button>
        <Button size="sm" variant="primary" type="submit" disabled={isEmpty}>
          {say(text.save)}
        </Button>
      </div>
    </form>
  );
}
