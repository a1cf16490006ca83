import type { Store } from '../stores/sharedSubscription.ts';
import { useStore } from '../stores/useStoreSelector.ts';

export type ThemeName = 'dark' | 'light';

/** The document says which theme it wears. If it says nothing, that is the dark one. */
const resolvedTheme: Store<ThemeName> = {
  get: () => (document.documentElement.dataset.theme === 'light' ? 'light' : 'dark'),
  subscribe(fn) {
    const observer = new MutationObserver(fn);
    observer.observe(document.documentElement, { attributeFilter: ['data-theme'] });
    return () => observer.disconnect();
  },
};

/** For pictures that come in two versions. Colours follow the theme by themselves. */
export const useResolvedTheme = (): ThemeName => useStore(resolvedTheme);
