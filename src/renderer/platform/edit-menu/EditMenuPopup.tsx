import { useLayoutEffect } from 'react';
import { KitContextMenu } from '../app-kit/floating/KitMenu.tsx';
import { captureError } from '../errorReports.ts';
import { hotkeyText } from '../input/hotkeyText.ts';
import { useTranslate } from '../messages/useTranslate.ts';
import type { Point } from '../ui-kit/menu/contextMenuAnchor.ts';
import type { EditCommand, EditSubject } from './editSubject.ts';
import { hideFocusLoss } from './hideFocusLoss.ts';
import { text } from './messages.ts';
import { runEditCommand } from './runEditCommand.ts';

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

export function EditMenuPopup({ subject, point, onClosed }: EditRequest & { onClosed(): void }) {
  const say = useTranslate();
  useLayoutEffect(() => (subject.field ? hideFocusLoss(subject.field) : undefined), [subject]);
  // Without fading out, so that the next key already goes to the field.
  const close = () => {
    subject.restore();
    onClosed();
  };
  const run = (command: EditCommand) =>
    runEditCommand(command, subject).catch((error: unknown) =>
      captureError(error, { area: 'edit-menu', level: 'warning' }),
    );

  return (
    <KitContextMenu.Root
      open={point}
      closeOnSelect={false}
      returnFocusOnSelect={false}
      onOpenChange={(isOpen) => !isOpen && close()}
    >
      <KitContextMenu.Content aria-label={say(text.edit)}>
        {subject.commands.map(([command, isUsable]) => (
          <KitContextMenu.Item
            key={command}
            trailing={hotkeyText(keys[command], false, say)}
            disabled={!isUsable}
            onSelect={() => {
              close();
              void run(command);
            }}
          >
            {say(text[command])}
          </KitContextMenu.Item>
        ))}
      </KitContextMenu.Content>
    </KitContextMenu.Root>
  );
}
