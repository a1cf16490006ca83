import { createContext } from 'react';

/** `overview` is the stack of sections. Any other view lies behind one of its rows, and has a way back. */
export const PANE_VIEWS = ['overview', 'settings'] as const;

export type PaneView = (typeof PANE_VIEWS)[number];

export const OpenPaneViewContext = createContext<(view: PaneView) => void>(() => {});
