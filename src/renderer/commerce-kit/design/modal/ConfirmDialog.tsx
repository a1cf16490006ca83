import { isValidElement, type ReactNode, useRef } from 'react';
import { useTranslation } from '../../texts/translation.tsx';
import { Button, type ButtonLook } from '../Button.tsx';
import { text } from '../messages.ts';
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
  /** Opens the dialog, unless `open` does. */
  children?: ReactNode;
}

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
            <Modal.Close ref={cancel} render={<Button />} onClick={onCancel}>
              {cancelLabel ?? t(text.cancel)}
            </Modal.Close>
            <Modal.Close ref={confirm} render={<Button variant={confirmVariant} />} onClick={onConfirm}>
              {confirmLabel ?? t(text.confirm)}
            </Modal.Close>
          </Modal.FooterActions>
        </Modal.Footer>
      </Modal.Content>
    </Modal>
  );
}
