import type { Rect } from '../../contract/values.ts';

/** What only the page itself can see of its window. */
export interface PageFacts {
  isFocused: boolean;
  isVisible: boolean;
  isDark: boolean;
  isOnline: boolean;
  /** How many dots of the screen make one pixel of the page. */
  scale: number;
  content: Rect;
  outer: Rect;
}

/** What holds for the whole system, not just for the window. */
export type SystemFacts = Pick<PageFacts, 'isDark' | 'isOnline'>;

export const OUTSIDE_ADDRESS_CHANNEL = 'tamb-outside-address';
export const PAGE_FACTS_CHANNEL = 'tamb-window-facts';
