import { useState } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { KitDialogAction, KitDialogActions } from './actions.tsx';
import type { AlertSpec } from './ask.ts';
import { KitDialog } from './KitDialog.tsx';
import { text } from './messages.ts';
import { QuestionHeader } from './QuestionHeader.tsx';

interface AlertQuestionProps {
  question: { spec: AlertSpec; answer: () => void };
  onClosed(): void;
}

export function AlertQuestion({ question, onClosed }: AlertQuestionProps) {
  const say = useTranslate();
  const [isOpen, setOpen] = useState(true);
  const close = () => {
    setOpen(false);
    question.answer();
  };
  return (
    <KitDialog
      open={isOpen}
      onOpenChange={close}
      onTransitionStatusChange={onClosed}
      isAnimated
      role="alertdialog"
      size="sm"
    >
      <QuestionHeader {...question.spec} />
      <KitDialogActions>
        <KitDialogAction variant="primary" onClick={close}>
          {question.spec.confirmLabel ?? say(text.ok)}
        </KitDialogAction>
      </KitDialogActions>
    </KitDialog>
  );
}
