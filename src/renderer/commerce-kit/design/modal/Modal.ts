import { Dialog } from '@base-ui/react/dialog';
import { ModalContent } from './ModalContent.tsx';
import { ModalFooter, ModalFooterActions } from './ModalFooter.tsx';
import { ModalHeader } from './ModalHeader.tsx';
import { ModalRoot } from './ModalRoot.tsx';
import { ModalBody, ModalDescription, ModalTitle } from './modalTexts.tsx';

export const Modal = Object.assign(ModalRoot, {
  Trigger: Dialog.Trigger,
  Close: Dialog.Close,
  Content: ModalContent,
  Header: ModalHeader,
  Title: ModalTitle,
  Description: ModalDescription,
  Body: ModalBody,
  Footer: ModalFooter,
  FooterActions: ModalFooterActions,
});
