import { type KeyboardEvent, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { canvasElementLabel } from '../elementLabel.ts';
import { text } from '../messages.ts';
import { anchorOf, fitInto, type Place, placeAnnotationMarker } from './placement.ts';
import type { CanvasDesign } from './useCanvasDesign.ts';
import './design.css';

interface CanvasAnnotationEditorProps {
  design: Pick<CanvasDesign, 'editing' | 'pick' | 'rects' | 'save' | 'cancel' | 'remove'>;
  layer: RefObject<HTMLElement | null>;
}

/** For a comment that is there, or for what was just picked. */
export function CanvasAnnotationEditor({ design, layer }: CanvasAnnotationEditorProps) {
  const { editing, pick, rects } = design;
  const selection = editing?.selection ?? pick;
  if (!selection) return null;
  const anchor = (editing && placeAnnotationMarker(editing, rects.get(editing.id))) ?? anchorOf(selection);
  return (
    <NoteEditor
      key={editing?.id ?? JSON.stringify(selection)}
      anchor={anchor}
      layer={layer}
      label={canvasElementLabel(selection)}
      note={editing?.note ?? ''}
      onSave={design.save}
      onCancel={design.cancel}
      onRemove={editing ? design.remove : undefined}
    />
  );
}

function NoteEditor(props: {
  anchor: Place;
  layer: RefObject<HTMLElement | null>;
  label: string;
  note: string;
  onSave(note: string): void;
  onCancel(): void;
  onRemove: (() => void) | undefined;
}) {
  const { layer, label, onCancel, onSave, onRemove } = props;
  const { left, top } = props.anchor;
  const say = useTranslate();
  const editor = useRef<HTMLFormElement>(null);
  const [note, setNote] = useState(props.note);
  const isEmpty = note.trim() === '';
  useLayoutEffect(() => {
    const { offsetWidth: width, offsetHeight: height, style } = editor.current!;
    const { clientWidth, clientHeight } = layer.current!;
    const place = fitInto(
      { left: left + 12, top },
      { width, height },
      { width: clientWidth, height: clientHeight },
    );
    Object.assign(style, { left: `${place.left}px`, top: `${place.top}px` });
  }, [layer, left, top]);

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    if (!isEmpty) onSave(note);
  };
  return (
    <form
      ref={editor}
      className="tamb-canvas-note"
      onSubmit={(event) => {
        event.preventDefault();
        onSave(note);
      }}
    >
      <KitText level="caption" color="tertiary" truncate>
        {label}
      </KitText>
      <textarea
        autoFocus
        dir="auto"
        rows={3}
        maxLength={2000}
        aria-label={label ? say(text.commentOn, { label }) : say(text.commentHere)}
        placeholder={say(text.commentPlaceholder)}
        value={note}
        onChange={({ target }) => setNote(target.value)}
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
