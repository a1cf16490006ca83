import { DirectionProvider } from '@base-ui/react/direction-provider';
import type { ReactNode } from 'react';
import { MIVREN_COMMERCE_STYLESHEET } from '../stylesheet.ts';
import { getCommerceI18n } from '../texts/i18n.ts';
import { TranslationProvider } from '../texts/translation.tsx';

/** Everything that a commerce root gives, except the wallet. */
export const KitStage = ({ children }: { children: ReactNode }) => (
  <DirectionProvider direction={document.documentElement.dir === 'rtl' ? 'rtl' : 'ltr'}>
    <style href="mivren-commerce" precedence="mivren-commerce">
      {MIVREN_COMMERCE_STYLESHEET}
    </style>
    <div className="mivren-commerce">
      <TranslationProvider i18n={getCommerceI18n('en').instance}>{children}</TranslationProvider>
    </div>
  </DirectionProvider>
);
