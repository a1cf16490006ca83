import { useMemo } from 'react';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { macAppTexts } from '../mac-apps/macApps.ts';
import { useMacCategory, useVisibleMacApps } from '../mac-apps/visibleApps.ts';
import type { MacAppEntry, MarketplaceCategory } from './search/searchSuggestions.ts';
import { type FilledSection, sectionsOf } from './browse/categories.ts';
import type { MarketplaceData } from './useMarketplaceData.ts';

export interface MarketplaceCategories {
  categories: readonly MarketplaceCategory[];
  sections: readonly FilledSection[];
  macApps: readonly MacAppEntry[];
}

const NO_APPS: readonly MacAppEntry[] = [];

/** The apps of this Mac, where there are any, and then the catalogue's own categories. */
export function useMarketplaceCategories({
  offered,
}: Pick<MarketplaceData, 'offered'>): MarketplaceCategories {
  const { say } = useTexts();
  const mac = useMacCategory({ enabled: true });
  const apps = useVisibleMacApps();
  return useMemo(() => {
    const sections = sectionsOf(say, offered);
    const named = sections
      .filter(({ rank }) => rank === 2)
      .map(({ key, title }): MarketplaceCategory => ({ key, label: title }));
    return {
      sections,
      categories: mac ? [mac, ...named] : named,
      macApps: mac ? apps.map((app) => ({ app, name: say(macAppTexts(app).name) })) : NO_APPS,
    };
  }, [say, offered, mac, apps]);
}
