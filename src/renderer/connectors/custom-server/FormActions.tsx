import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { text } from './messages.ts';

export type FormChrome = 'legacy' | 'catalog';

interface FormActionsProps {
  chrome: FormChrome;
  /** The element that they are drawn into. Nothing is drawn until it is there. */
  host: HTMLElement | null;
  /** The form that they send. */
  formId: string;
  canSave: boolean;
  isSaving: boolean;
  footnote?: ReactNode;
  onCancel(): void;
}

/** The buttons of a form that scrolls under them. */
export function FormActions({
  chrome,
  host,
  formId,
  canSave,
  isSaving,
  footnote,
  onCancel,
}: FormActionsProps) {
  const say = useTranslate();
  if (!host) return null;
  const isCatalog = chrome === 'catalog';
  return createPortal(
    <div className="tamb-custom-server__actions">
      {footnote && (
        <KitText as="p" level="label" color="secondary">
          {footnote}
        </KitText>
      )}
      <Button size="lg" variant={isCatalog ? 'ghost' : 'secondary'} onClick={onCancel}>
        {say(text.cancel)}
      </Button>
      <Button
        type="submit"
        form={formId}
        size="lg"
        variant={isCatalog && !canSave ? 'secondary' : 'primary'}
        disabled={!canSave}
        isPending={isSaving}
      >
        {say(isCatalog ? text.add : text.save)}
      </Button>
    </div>,
    host,
  );
}
