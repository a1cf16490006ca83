import type { Store } from '../stores/sharedSubscription.ts';
import { useStore } from '../stores/useStoreSelector.ts';

export type TypefaceName = 'tamb' | 'xvf';

const TEXT_FONTS = { tamb: 'Figtree', xvf: 'Inter' } as const satisfies Record<TypefaceName, string>;

const worn: Store<TypefaceName> = {
  get: () => (document.documentElement.dataset.typeface === 'xvf' ? 'xvf' : 'tamb'),
  subscribe(fn) {
    const observer = new MutationObserver(fn);
    observer.observe(document.documentElement, { attributeFilter: ['data-typeface'] });
    return () => observer.disconnect();
  },
};

/** The typeface that the document wears, for whatever is drawn or measured outside its styles. */
export const currentTypeface = worn.get;

export const useTypeface = (): TypefaceName => useStore(worn);

/** The font of texts and what stands in for it. */
export const textFamilyOf = (typeface: TypefaceName): string =>
  `${TEXT_FONTS[typeface]}, system-ui, sans-serif`;
