import { useState } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { KitDialogAction, KitDialogActions } from './actions.tsx';
import { forget, type Question } from './ask.ts';
import { KitDialog, KitDialogDescription, KitDialogHeader, KitDialogTitle } from './KitDialog.tsx';
import { text } from './messages.ts';

export function AlertQuestion({ question }: { question: Extract<Question, { kind: 'alert' }> }) {
  const say = useTranslate();
  const [isOpen, setOpen] = useState(true);
  const { title, description, confirmLabel = say(text.ok) } = question.spec;
  const close = () => {
    setOpen(false);
    question.answer();
  };
  return (
    <KitDialog
      open={isOpen}
      onOpenChange={close}
      onTransitionStatusChange={() => forget(question)}
      isAnimated
      role="alertdialog"
      size="sm"
    >
      <KitDialogHeader>
        <KitDialogTitle>{title}</KitDialogTitle>
        {description && (
          <KitDialogDescription size="md" color="secondary">
            {description}
          </KitDialogDescription>
        )}
      </KitDialogHeader>
      <KitDialogActions>
        <KitDialogAction variant="primary" onClick={close}>
          {confirmLabel}
        </KitDialogAction>
      </KitDialogActions>
    </KitDialog>
  );
}
