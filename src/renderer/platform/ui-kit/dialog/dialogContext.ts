import { createContext } from 'react';

export interface DialogState {
  /** For whatever names and describes the dialog. */
  titleId: string;
  descriptionId: string;
  /** Told false, the dialog asks to be closed. */
  onOpenChange(isOpen: boolean): void;
}

export const DialogContext = createContext<DialogState | null>(null);
