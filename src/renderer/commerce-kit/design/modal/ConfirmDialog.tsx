import { isValidElement, type MouseEvent, type ReactNode, useRef } from 'react';
import type { PressGuard } from '../../../../foundation/page/pressGuard.ts';
import { useTranslation } from '../../texts/translation.tsx';
import { Button, type ButtonLook } from '../Button.tsx';
import { text } from '../messages.ts';
import { useMergedRefs } from '../mergeRefs.ts';
import { Modal } from './Modal.ts';
import type { ModalContentProps } from './ModalContent.tsx';
import type { ModalProps } from './ModalRoot.tsx';

export interface ConfirmDialogProps
  extends ModalProps,
    Pick<ModalContentProps, 'finalFocus' | 'backdropBlur' | 'role' | 'lang' | 'dir'> {
  title: ReactNode;
  description?: ReactNode;
  onConfirm?(): void;
  onCancel?(): void;
  confirmLabel?: ReactNode;
  cancelLabel?: ReactNode;
  confirmVariant?: ButtonLook['variant'];
  initialFocus?: 'confirm' | 'cancel';
  /** For a question about money: both buttons refuse a press that was meant for what lay there before. */
  stillness?: PressGuard;
  /** Opens the dialog, unless `open` does. */
  children?: ReactNode;
}

type PressOfPrimitive = MouseEvent & { preventBaseUIHandler(): void };

/** Asks before something is done. */
export function ConfirmDialog({
  title,
  description,
  onConfirm,
  onCancel,
  confirmLabel,
  cancelLabel,
  confirmVariant = 'primary',
  initialFocus = 'confirm',
  stillness,
  finalFocus,
  backdropBlur,
  role,
  lang,
  dir,
  size = 'sm',
  children,
  ...rest
}: ConfirmDialogProps) {
  const { t } = useTranslation();
  const confirm = useRef<HTMLButtonElement>(null);
  const cancel = useRef<HTMLButtonElement>(null);
  const confirmRef = useMergedRefs(confirm, stillness?.ref);
  const unlessTooEarly = (act?: () => void) => (press: PressOfPrimitive) => {
    if (!stillness || stillness.accepts(press)) act?.();
    else press.preventBaseUIHandler();
  };
  const content = { finalFocus, backdropBlur, lang, dir, ...(role && { role }) };
  return (
    <Modal size={size} {...rest}>
      {isValidElement(children) ? (
        <Modal.Trigger render={children} />
      ) : (
        children && <Modal.Trigger render={<Button />}>{children}</Modal.Trigger>
      )}
      <Modal.Content initialFocus={initialFocus === 'cancel' ? cancel : confirm} {...content}>
        <Modal.Header hideClose className="zellds-confirm-header">
          <Modal.Title>{title}</Modal.Title>
          {description && <Modal.Description>{description}</Modal.Description>}
        </Modal.Header>
        <Modal.Footer>
          <Modal.FooterActions>
            <Modal.Close ref={cancel} render={<Button />} onClick={unlessTooEarly(onCancel)}>
              {cancelLabel ?? t(text.cancel)}
            </Modal.Close>
            <Modal.Close
              ref={confirmRef}
              render={<Button variant={confirmVariant} />}
              onClick={unlessTooEarly(onConfirm)}
            >
              {confirmLabel ?? t(text.confirm)}
            </Modal.Close>
          </Modal.FooterActions>
        </Modal.Footer>
      </Modal.Content>
    </Modal>
  );
}
