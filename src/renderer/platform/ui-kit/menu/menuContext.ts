import { createContext } from 'react';
import type { placeAsOpened } from '../floating/placeAsOpened.ts';
import type { PopupProps } from '../floating/useOpenState.ts';

/** What the rows and popups of a menu know about it, submenus included. */
export interface MenuState {
  /** Closes the menu with all its submenus. */
  close(): void;
  closeOnSelect: boolean | undefined;
  /** Whether a press is meant for what it hits. */
  allowActivation(): boolean;
  /** Where the menu stays open, if it has a button. */
  anchor: ReturnType<typeof placeAsOpened>;
  noteSelection(): void;
  /** The focus stays where the selected action has put it. */
  keepsFocus: boolean;
}

export const MenuContext = createContext<MenuState | null>(null);

/** For the popup of the menu, or of the submenu, that is nearest. */
export const PopupPropsContext = createContext<PopupProps | null>(null);
