import { createContext } from 'react';

/** The element in which submenus take the place of their menu when there is no room beside it. */
export const SheetHostContext = createContext<HTMLElement | null>(null);

/** Width of two menus side by side. */
const roomForSubmenusPx = 480;

export const needsSheets = (): boolean => window.innerWidth < roomForSubmenusPx;
