import { useCallback, useState } from 'react';
import { useCommerceLanguage } from '../CommerceProvider.tsx';
import { useMediaQuery } from '../design/media.ts';
import type { CommerceLanguage } from '../texts/languages.ts';

/** The provider's field knows nothing of the page around it but this. */
export interface StripeAppearance {
  theme: 'stripe' | 'night';
  variables: { colorText?: string; colorDanger?: string; borderRadius?: string; fontFamily?: string };
  rules: { '.Input': { padding: string; lineHeight: string; fontSize?: string } };
}

export const buildStripeAppearance = (
  theme: StripeAppearance['theme'],
  variables: StripeAppearance['variables'],
  isTextLarge: boolean,
): StripeAppearance => ({
  theme,
  variables,
  rules: {
    '.Input': { padding: '9px 16px', lineHeight: '20px', ...(isTextLarge && { fontSize: '16px' }) },
  },
});

function appearanceWithin(container: HTMLElement, isTextLarge: boolean): StripeAppearance {
  const style = getComputedStyle(container);
  const theme = container.closest('[data-theme]')?.getAttribute('data-theme');
  return buildStripeAppearance(
    theme === 'dark' ? 'night' : 'stripe',
    {
      colorText: style.color,
      colorDanger: style.getPropertyValue('--zell-danger'),
      borderRadius: style.getPropertyValue('--zell-radius'),
      fontFamily: style.fontFamily,
    },
    isTextLarge,
  );
}

/** Gives the provider's field the looks of the element that it stands in, in whatever theme that is. */
export function useStripeScopeAppearance() {
  // Touch platforms zoom into fields with smaller text.
  const isTextLarge = useMediaQuery('(max-width: 639px) and (pointer: coarse)');
  const [appearance, setAppearance] = useState(() => buildStripeAppearance('stripe', {}, isTextLarge));
  const attachContainer = useCallback(
    (container: HTMLElement | null) => {
      if (!container) return;
      const resolve = () => {
        const next = appearanceWithin(container, isTextLarge);
        setAppearance((current) => (JSON.stringify(current) === JSON.stringify(next) ? current : next));
      };
      resolve();
      const observer = new MutationObserver(resolve);
      observer.observe(document.documentElement, { attributeFilter: ['data-theme'], subtree: true });
      return () => observer.disconnect();
    },
    [isTextLarge],
  );
  return { appearance, attachContainer };
}

/** Where the provider has another name for a language. */
const providerNames: Partial<Record<CommerceLanguage, string>> = {
  'ar-x-fm': 'ar',
  'en-gb': 'en-GB',
  'en-ss': 'en',
  'en-xx': 'en',
  msa: 'ms',
  no: 'nb',
  pt: 'pt-BR',
  'zh-cn': 'zh',
  'zh-tw': 'zh-TW',
};
const unknownToProvider: readonly CommerceLanguage[] = [
  ...(['bn', 'ca', 'fa', 'gu', 'hi', 'kn', 'mr', 'sr', 'ta', 'uk', 'ur'] as const),
];

export const stripeLocaleOf = (language: CommerceLanguage): string =>
  unknownToProvider.includes(language) ? 'en' : (providerNames[language] ?? language);

export const useStripeLocale = (): string => stripeLocaleOf(useCommerceLanguage().lang);
