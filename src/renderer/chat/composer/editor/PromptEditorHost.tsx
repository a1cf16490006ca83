import { type CSSProperties, useLayoutEffect, useRef, useState } from 'react';
import { ReferenceMenuPopup } from '../menus/ReferenceMenuPopup.tsx';
import { EditorChips } from './chipNodeViews.tsx';
import type { PromptEditorOptions } from './editorOptions.ts';
import { createPromptEditor, type PromptEditor } from './promptEditor.ts';
import './promptEditor.css';

export interface PromptEditorHostProps extends PromptEditorOptions {
  className?: string;
  style?: CSSProperties;
}

/** The rich text field. Typing renders nothing here but chips and menus. Load it on use: the editor is large. */
export function PromptEditorHost({ className, style, ...options }: PromptEditorHostProps) {
  const { slotKey, label, placeholder } = options;
  const host = useRef<HTMLDivElement>(null);
  const latest = useRef(options);
  const live = useRef<PromptEditor>(null);
  const isFocusPending = useRef(false);
  const [editor, setEditor] = useState<PromptEditor | null>(null);

  useLayoutEffect(() => {
    latest.current = options;
  });
  useLayoutEffect(() => {
    // The editor owns this element's attributes and children, so React must not know it.
    const element = document.createElement('div');
    host.current?.append(element);
    const made = createPromptEditor(element, () => latest.current);
    live.current = made;
    setEditor(made);
    latest.current.onHandle(made.handle);
    return () => {
      latest.current.onHandle(null);
      made.destroy();
      element.remove();
    };
  }, []);
  useLayoutEffect(() => {
    live.current?.seed();
    isFocusPending.current = true;
  }, [slotKey]);
  useLayoutEffect(() => live.current?.refresh(), [label, placeholder]);
  useLayoutEffect(() => {
    const isForced = isFocusPending.current && options.isFocusForced?.();
    if (!isFocusPending.current || (options.holdsInitialFocus && !isForced)) return;
    isFocusPending.current = false;
    if (isForced || !options.isFocusElsewhere?.()) live.current?.takeFocus();
  });

  return (
    <>
      <div ref={host} className={className} style={style} />
      {editor && <EditorChips views={editor.chips} />}
      {editor?.menus.map((menu) => (
        <ReferenceMenuPopup
          key={menu.source.name}
          menu={menu}
          reports={editor.coordinator[menu.source.name]}
        />
      ))}
    </>
  );
}
