import { type RefObject, useLayoutEffect, useState } from 'react';

export interface ContainerTheme {
  /** Holds the dialog that the element stands in, and whatever opens over it. */
  container?: HTMLElement;
  theme?: string;
  fontFamily?: string;
}

/** What an element's surroundings give it, for a popup that stands outside of them. */
export function useContainerTheme(ref: RefObject<Element | null>): ContainerTheme {
  const [found, setFound] = useState<ContainerTheme>({});
  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    const container = element.closest('[role="dialog"], [role="alertdialog"]')?.parentElement;
    const theme = element.closest('[data-theme]')?.getAttribute('data-theme');
    const { fontFamily } = getComputedStyle(element);
    setFound({ ...(container && { container }), ...(theme && { theme }), ...(fontFamily && { fontFamily }) });
  }, [ref]);
  return found;
}
