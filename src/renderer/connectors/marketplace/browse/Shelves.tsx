import { useDeferredValue, useMemo } from 'react';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useVisibleMacApps } from '../../mac-apps/visibleApps.ts';
import { useMarketplace } from '../marketplaceContext.ts';
import { text } from './messages.ts';
import type { MarketplaceCategories } from '../useMarketplaceCategories.ts';
import { MarketplaceCatalogSection } from './CatalogSection.tsx';
import { ConnectorServersSection } from './ConnectorServers.tsx';
import { OtherBots } from './OtherBots.tsx';
import { firstShelvesOf, SHELF_LIMIT, shelvesOf } from './shelves.ts';
import { ThisMacShelf } from './ThisMac.tsx';

/**
 * The first page: a few of each kind. What is out of sight is drawn a moment later, unless the user comes back to where
 * they were.
 */
export function MarketplaceShelves({
  categories: { categories, sections },
}: {
  categories: MarketplaceCategories;
}) {
  const { data, hasGoneOn, open } = useMarketplace();
  const macApps = useVisibleMacApps();
  const { installCounts } = data;
  const shelves = useMemo(() => shelvesOf(sections, installCounts), [sections, installCounts]);
  const count = useDeferredValue(shelves.length, hasGoneOn ? undefined : firstShelvesOf(shelves));
  const hasMac = categories[0]?.key === 'mac';
  return (
    <>
      {shelves.slice(0, count).map(({ key, title, entries }) => (
        <MarketplaceCatalogSection
          key={key}
          title={title}
          items={entries}
          limit={SHELF_LIMIT}
          onViewAll={() => open({ kind: 'plugin-section', sectionKey: key })}
        />
      ))}
      {count >= shelves.length && (
        <>
          {hasMac && (
            <ThisMacShelf
              apps={macApps}
              onOpenApp={(app) => open({ kind: 'mac-app', app })}
              onViewAll={() => open({ kind: 'category-filter', filterKey: 'mac' })}
            />
          )}
          <OtherBots
            limit={SHELF_LIMIT}
            onViewAll={() => open({ kind: 'plugin-section', sectionKey: 'bots' })}
          />
          <ConnectorServersSection servers={data.orvoServers} />
        </>
      )}
    </>
  );
}

export const MarketplaceHeadline = () => <h1 tabIndex={-1}>{useTranslate()(text.headline)}</h1>;
