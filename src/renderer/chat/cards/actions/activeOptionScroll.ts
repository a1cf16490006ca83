import { useState } from 'react';

export interface ActiveOptionScroll {
  activeOptionRef(option: HTMLElement | null): void;
  markKeyboardNavigation(): void;
}

/** Keeps the option that the keys chose in view. Under the pointer nothing scrolls, or the list would run away. */
export function useActiveOptionScroll(): ActiveOptionScroll {
  const [scroll] = useState((): ActiveOptionScroll => {
    let isPending = false;
    return {
      markKeyboardNavigation() {
        isPending = true;
      },
      activeOptionRef(option) {
        if (!option || !isPending) return;
        isPending = false;
        option.scrollIntoView({ block: 'nearest' });
      },
    };
  });
  return scroll;
}
