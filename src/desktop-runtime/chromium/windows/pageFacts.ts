import type { Rect } from '../../contract/values.ts';

/** What only the page itself can see of its window. */
export interface PageFacts {
  isFocused: boolean;
  /** A frame in the page has the keys, and only the browser knows what it shows. */
  isFocusInFrame: boolean;
  isVisible: boolean;
  isDark: boolean;
  content: Rect;
  outer: Rect;
}

export const OUTSIDE_ADDRESS_CHANNEL = 'tamb-outside-address';
export const PAGE_FACTS_CHANNEL = 'tamb-window-facts';
