import { createContext, type RefObject, use, useEffect } from 'react';

/** A section of the pane that is open. */
export interface PaneSection {
  title: string;
  element: HTMLElement;
}

/** Adds a section to the navigation, until the returned function is called. */
export const PaneSectionsContext = createContext<((section: PaneSection) => () => void) | null>(null);

export function usePaneSection(title: string | undefined, ref: RefObject<HTMLElement | null>): void {
  const list = use(PaneSectionsContext);
  useEffect(() => {
    if (list && title && ref.current) return list({ title, element: ref.current });
    return undefined;
  }, [list, title, ref]);
}
