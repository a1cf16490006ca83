import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { KitContextMenu } from '../app-kit/floating/KitMenu.tsx';
import { writeClipboard } from '../clipboard/writeClipboard.ts';
import { reportOutcome } from '../errorReports.ts';
import { hotkeyText } from '../input/hotkeyText.ts';
import { useTranslate } from '../messages/useTranslate.ts';
import type { Point } from '../ui-kit/menu/contextMenuAnchor.ts';
import type { EditCommand, EditSubject } from './editSubject.ts';
import { hideFocusLoss } from './hideFocusLoss.ts';
import { text } from './messages.ts';

export interface EditRequest {
  subject: EditSubject;
  point: Point;
  /** Tells one request from the next. */
  at: number;
}

const keys: Record<EditCommand, string> = {
  cut: 'ctrl+x',
  copy: 'ctrl+c',
  paste: 'ctrl+v',
  selectAll: 'ctrl+a',
};

export interface EditMenuPopupProps extends EditRequest {
  paste(): Promise<void>;
  onClosed(): void;
}

export function EditMenuPopup({ subject, point, paste, onClosed }: EditMenuPopupProps) {
  const say = useTranslate();
  useLayoutEffect(() => (subject.field ? hideFocusLoss(subject.field) : undefined), [subject]);
  const isPasteChosen = useRef(false);
  const end = useEffectEvent(() => {
    // A chosen item takes the focus once more. Without this, the menu would then give it to the first link in a
    // message.
    subject.focused?.focus({ preventScroll: true });
    // The host pastes into whatever has the focus by then. If it were asked any sooner, that could be the menu.
    if (isPasteChosen.current) reportOutcome('edit-menu', paste());
  });
  useEffect(() => () => end(), []);
  // Without fading out, so that the next key already goes to the field.
  const close = () => {
    subject.restore();
    onClosed();
  };
  /** Uses the browser's own commands, so that editors hear the same events as from the keys, and undo knows of it. */
  const run = (command: EditCommand) => {
    if (command === 'paste') isPasteChosen.current = true;
    else if (subject.copied) reportOutcome('edit-menu', writeClipboard(subject.copied));
    else document.execCommand(command);
  };

  return (
    <KitContextMenu.Root open={point} closeOnSelect={false} onOpenChange={(isOpen) => !isOpen && close()}>
      <KitContextMenu.Content aria-label={say(text.edit)} finalFocus={false} data-component="edit-menu">
        {subject.commands.map(([command, isUsable]) => (
          <KitContextMenu.Item
            key={command}
            trailing={hotkeyText(keys[command], false, say)}
            disabled={!isUsable}
            onSelect={() => {
              close();
              run(command);
            }}
          >
            {say(text[command])}
          </KitContextMenu.Item>
        ))}
      </KitContextMenu.Content>
    </KitContextMenu.Root>
  );
}
