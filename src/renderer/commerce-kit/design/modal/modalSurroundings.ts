import { createContext } from 'react';

/** What the page around the kit knows of its dialogs. */
export interface ModalSurroundings {
  /** Shuts every dialog that is open, such as when the account that it was opened for has gone. */
  isShut?: boolean;
  /** Adds a dialog to the stack of everything that is open in the page. Only the topmost answers Escape. */
  joinStack?(surface: HTMLElement): StackPlace;
}

export interface StackPlace {
  isTop(): boolean;
  leave(): void;
}

export const ModalSurroundingsContext = createContext<ModalSurroundings>({});
