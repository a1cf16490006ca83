import type { Dialog } from '@base-ui/react/dialog';
import { createContext, type RefCallback, use } from 'react';

export type ModalSize = 'sm' | 'md' | 'lg' | 'custom';
export type ModalFocus = Dialog.Popup.Props['finalFocus'];

export interface ModalContextValue {
  size: ModalSize;
  /** In a narrow window, where "lg" takes all the height. */
  mobileSize: ModalSize;
  fullHeight: boolean;
  portal: boolean;
  container: HTMLElement | null | undefined;
  disablePointerDismissal: boolean;
  finalFocus: ModalFocus;
  /** Contents may follow each other in one open dialog, and only the first comes in with a movement. */
  enteredContentId: string | null;
  claimEnter(id: string): () => void;
  attachSurface: RefCallback<HTMLElement>;
}

export const ModalContext = createContext<ModalContextValue | null>(null);

export function useModal(): ModalContextValue {
  const modal = use(ModalContext);
  if (!modal) throw new Error('The parts of a modal must be used within <Modal>');
  return modal;
}
