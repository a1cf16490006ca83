import { useCallback, useMemo, useState } from 'react';
import { useCommerceLanguage } from '../CommerceProvider.tsx';
import { useMediaQuery } from '../design/media.ts';
import type { CommerceLanguage } from '../texts/languages.ts';

/** The provider's field knows nothing of the page around it but this. */
export interface StripeAppearance {
  theme: 'stripe' | 'night';
  labels: 'above' | 'none';
  variables: { colorText?: string; colorDanger?: string; borderRadius?: string; fontFamily?: string };
  rules: { '.Input': { padding: string; lineHeight: string; fontSize?: string } };
}

export interface AppearanceOptions {
  /** For a field that needs no name of its own. */
  cardOnly?: boolean;
  inputSize?: keyof typeof inputSizes;
}

const inputSizes = {
  md: { lineHeight: '20px', padding: '9px 16px' },
  'md-lg': { lineHeight: '21px', padding: '10px 16px' },
};

const buildStripeAppearance = (
  theme: StripeAppearance['theme'],
  variables: StripeAppearance['variables'],
  { cardOnly = false, inputSize = 'md', isTextLarge }: AppearanceOptions & { isTextLarge: boolean },
): StripeAppearance => ({
  theme,
  variables,
  labels: cardOnly ? 'none' : 'above',
  rules: { '.Input': { ...inputSizes[inputSize], ...(isTextLarge && { fontSize: '16px' }) } },
});

function resolveScopeAppearance(
  container: HTMLElement,
  options: Parameters<typeof buildStripeAppearance>[2],
): StripeAppearance {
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
    options,
  );
}

/** The current one while nothing differs, so that the field isn't drawn anew. */
const unchangedAppearance = (current: StripeAppearance, next: StripeAppearance): StripeAppearance =>
  JSON.stringify(current) === JSON.stringify(next) ? current : next;

/** Gives the provider's field the looks of the element that it stands in, in whatever theme that is. */
export function useStripeScopeAppearance({ cardOnly = false, inputSize = 'md' }: AppearanceOptions = {}) {
  // Touch platforms zoom into fields with smaller text.
  const isTextLarge = useMediaQuery('(max-width: 639px) and (pointer: coarse)');
  const options = useMemo(() => ({ cardOnly, inputSize, isTextLarge }), [cardOnly, inputSize, isTextLarge]);
  const [appearance, setAppearance] = useState(() => buildStripeAppearance('stripe', {}, options));
  const attachContainer = useCallback(
    (container: HTMLElement | null) => {
      if (!container) return;
      const resolve = () =>
        setAppearance((current) => unchangedAppearance(current, resolveScopeAppearance(container, options)));
      resolve();
      const observer = new MutationObserver(resolve);
      observer.observe(document.documentElement, { attributeFilter: ['data-theme'], subtree: true });
      return () => observer.disconnect();
    },
    [options],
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
  'pt-pt': 'pt',
  'zh-cn': 'zh',
  'zh-tw': 'zh-TW',
};
const unknownToProvider: readonly CommerceLanguage[] = [
  ...(['af', 'bn', 'ca', 'fa', 'gu', 'ha', 'hi', 'kn', 'mr', 'sr', 'sw', 'ta', 'te', 'uk', 'ur'] as const),
];

const stripeLocaleOf = (language: CommerceLanguage): string =>
  unknownToProvider.includes(language) ? 'en' : (providerNames[language] ?? language);

export const useStripeLocale = (): string => stripeLocaleOf(useCommerceLanguage().lang);
