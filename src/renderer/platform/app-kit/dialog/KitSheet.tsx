import type { ReactNode } from 'react';
import { KitDialog, type KitDialogProps } from './KitDialog.tsx';

export interface KitSheetProps
  extends Pick<
    KitDialogProps,
    'size' | 'variant' | 'className' | 'initialFocus' | 'aria-label' | 'onTransitionStatusChange'
  > {
  open: boolean;
  onClose: () => void;
  isAnimated?: boolean;
  children: ReactNode;
}

/** A dialog for a task of several steps: as high as each step needs. */
export const KitSheet = ({ isAnimated = true, size = 'lg', onClose, ...props }: KitSheetProps) => (
  <KitDialog {...props} size={size} isAnimated={isAnimated} onOpenChange={(isOpen) => !isOpen && onClose()} />
);
