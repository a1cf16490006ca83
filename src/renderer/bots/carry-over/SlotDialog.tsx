import type { ReactNode } from 'react';
import { KitDialogActions } from '../../platform/app-kit/dialog/actions.tsx';
import {
  KitDialog,
  KitDialogBody,
  KitDialogClose,
  KitDialogHeader,
  KitDialogTitle,
} from '../../platform/app-kit/dialog/KitDialog.tsx';

export interface SlotDialogProps {
  title: string;
  actions: ReactNode;
  onClose(): void;
  children: ReactNode;
}

export const SlotDialog = ({ title, actions, onClose, children }: SlotDialogProps) => (
  <KitDialog open size="md" variant="form" onClose={onClose}>
    <KitDialogHeader>
      <KitDialogTitle>{title}</KitDialogTitle>
    </KitDialogHeader>
    <KitDialogBody>
      <div className="tamb-setup-dialog">{children}</div>
    </KitDialogBody>
    <KitDialogActions>{actions}</KitDialogActions>
    <KitDialogClose />
  </KitDialog>
);
