import { createContext, type ReactNode, use, useMemo } from 'react';
import type { CommerceClient } from './client/commerceClient.ts';
import { getCommerceI18n } from './texts/i18n.ts';
import { type CommerceLanguage, getDirection, resolveLanguage } from './texts/languages.ts';
import { TranslationProvider } from './texts/translation.tsx';
import { type CommerceTracker, createCommerceTracker, type TelemetrySink } from './tracker.ts';

export interface CommerceToast {
  /** What happened, such as "auto-top-up-enabled" or "action-failed". */
  kind: string;
  message: string;
}

export interface CommerceContextValue {
  client: CommerceClient;
  /** The language of the app around the kit; amounts and dates go by it. */
  locale: string;
  tracker: CommerceTracker;
  navigate: ((path: string) => void) | undefined;
  onToast: ((toast: CommerceToast) => void) | undefined;
}

const CommerceContext = createContext<CommerceContextValue | null>(null);
const nowhere: TelemetrySink = { track() {} };

export function CommerceProvider({
  client,
  locale = 'en',
  navigate,
  onToast,
  sink = nowhere,
  children,
}: {
  client: CommerceClient;
  locale?: string;
  navigate?: CommerceContextValue['navigate'];
  onToast?: CommerceContextValue['onToast'];
  /** Without one, nothing that people do here leaves the page. */
  sink?: TelemetrySink;
  children: ReactNode;
}): ReactNode {
  const tracker = useMemo(
    () => createCommerceTracker({ sink, source: 'commerce-ui', host: { app: 'tamb', client: 'desktop' } }),
    [sink],
  );
  const value = useMemo(
    () => ({ client, locale, tracker, navigate, onToast }),
    [client, locale, tracker, navigate, onToast],
  );
  const language = resolveLanguage(locale);
  const i18n = useMemo(() => {
    const { instance, ready } = getCommerceI18n(language);
    return { instance, initialized: ready };
  }, [language]);
  return (
    <CommerceContext value={value}>
      <TranslationProvider i18n={i18n}>{children}</TranslationProvider>
    </CommerceContext>
  );
}

export function useCommerce(): CommerceContextValue {
  const value = use(CommerceContext);
  if (!value) throw new Error('useCommerce requires a <CommerceProvider> ancestor');
  return value;
}

/** For the content element of each dialog, which stands outside the page's own element. */
export function useCommerceLanguage(): { lang: CommerceLanguage; dir: 'rtl' | 'ltr' } {
  const lang = resolveLanguage(useCommerce().locale);
  return { lang, dir: getDirection(lang) };
}
