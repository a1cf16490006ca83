import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { elementOf } from '../rowActions.ts';
import { useSidebar } from '../sidebarContext.ts';
import type { Subject } from '../sidebarState.ts';
import { isComposingKey } from '../../../platform/input/composingKey.ts';

interface RenameFieldProps {
  subject: Subject;
  label: string;
  name: string;
  onRename(name: string): void;
}

/** Enter and leaving the field keep the new name, Escape drops it. An empty name changes nothing. */
export function RenameField({ subject, label, name, onRename }: RenameFieldProps) {
  const { state } = useSidebar();
  const field = useRef<HTMLInputElement>(null);
  /** Another device may rename it meanwhile, and whoever changes nothing here must not undo that. */
  const [before] = useState(name);
  const hasEnded = useRef(false);
  useEffect(() => {
    field.current?.focus();
    field.current?.select();
  }, []);

  const end = (written: string) => {
    if (hasEnded.current) return;
    hasEnded.current = true;
    state.change({ renaming: null });
    if (written.trim() !== '' && written.trim() !== before) onRename(written.trim());
  };
  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    const { key, currentTarget } = event;
    if (isComposingKey(event.nativeEvent) || (key !== 'Enter' && key !== 'Escape')) return;
    event.preventDefault();
    event.stopPropagation();
    flushSync(() => end(key === 'Enter' ? currentTarget.value : before));
    elementOf(subject)?.focus();
  };

  return (
    <input
      ref={field}
      className="tamb-agents-sidebar__rename"
      aria-label={label}
      defaultValue={before}
      spellCheck={false}
      onKeyDown={onKeyDown}
      // A glance at another window doesn't end the edit.
      onBlur={({ currentTarget }) => document.activeElement !== currentTarget && end(currentTarget.value)}
    />
  );
}
