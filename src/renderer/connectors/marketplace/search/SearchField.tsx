import { type ReactNode, useDeferredValue, useMemo, useState } from 'react';
import { useSuggestionField } from '../../../platform/behaviours/useSuggestionField.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { KitSearchInput } from '../../../platform/app-kit/fields/KitSearchInput.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { ConnectorIcon } from '../../card/ConnectorIcon.tsx';
import { MAC_APP_ICONS } from '../../mac-apps/macApps.ts';
import { useMarketplace } from '../marketplaceContext.ts';
import { text } from './messages.ts';
import { iconOfSection } from '../browse/categories.ts';
import type { MarketplaceTarget } from '../model/targets.ts';
import { isSearch, type PaneStack, shownPane } from '../panes.ts';
import type { MarketplaceCategories } from '../useMarketplaceCategories.ts';
import { MarketplaceBadge } from '../browse/CatalogRow.tsx';
import {
  buildMarketplaceSearchRows,
  keyOfSearchRow,
  type MarketplaceSearchRow,
} from './searchSuggestions.ts';
import './searchField.css';

const ICON_PX = 24;

interface SearchFieldProps {
  stack: PaneStack;
  categories: MarketplaceCategories;
  /** Leaves the results of a search that was emptied. */
  onEmptied(): void;
}

function targetOf(row: MarketplaceSearchRow, fromQuery: string): MarketplaceTarget {
  switch (row.kind) {
    case 'connector':
      return { kind: 'installed', serverId: row.server.id };
    case 'mac-app':
      return { kind: 'mac-app', app: row.macApp.app };
    case 'plugin':
      return { kind: 'plugin', entryId: row.entry.id };
    case 'category':
      return { kind: 'category-filter', filterKey: row.category.key, ...(fromQuery && { fromQuery }) };
  }
}

/** Suggests while the user types. Enter shows all that is found. */
export function SearchField({ stack, categories, onEmptied }: SearchFieldProps) {
  // Kept here, so that typing redraws nothing else. Each step to another pane brings its own query.
  const [typed, setTyped] = useState({ query: stack.draft, on: stack });
  if (typed.on !== stack) setTyped({ query: stack.draft, on: stack });
  const { query } = typed;
  const onType = (next: string) => {
    setTyped({ query: next, on: stack });
    if (next === '' && isSearch(shownPane(stack))) onEmptied();
  };
  const { say, locale } = useTexts();
  const { data, open } = useMarketplace();
  const [isOpen, setOpen] = useState(false);
  // Letters appear at once, and what they find a moment later.
  const searched = useDeferredValue(query);
  const { offered, orvoServers } = data;
  const { categories: all, macApps } = categories;
  const rows = useMemo(
    () =>
      isOpen
        ? buildMarketplaceSearchRows({
            catalog: offered,
            categories: all,
            orvoConnectors: orvoServers,
            macApps,
            query: searched,
            locale,
          })
        : [],
    [isOpen, offered, all, orvoServers, macApps, searched, locale],
  );
  const isMiss = isOpen && rows.length === 0 && searched.trim() !== '';
  const { close, fieldProps, listProps, optionProps } = useSuggestionField({
    isOpen: rows.length > 0,
    setOpen,
    rows,
    keyOf: keyOfSearchRow,
    onType,
    onPick: (row) => open(targetOf(row, query.trim())),
    onOtherKey(key) {
      if (key === 'Enter' && query.trim()) {
        close();
        open({ kind: 'search', query: query.trim() });
      } else if (key === 'Escape' && query) onType('');
      else return false;
      return true;
    },
  });

  return (
    <div className="tamb-plugins-search">
      <KitSearchInput {...fieldProps} label={say(text.search)} query={query} onQueryChange={onType} />
      {rows.length > 0 && (
        <div {...listProps} aria-label={say(text.suggestions)} className="tamb-plugins-search__list">
          {rows.map((row) => (
            <div key={keyOfSearchRow(row)} {...optionProps(row)}>
              <MarketplaceSearchRowContent row={row} />
              <Icon name="chevron-right" aria-hidden />
            </div>
          ))}
        </div>
      )}
      <p role="status" className="tamb-plugins-search__list" hidden={!isMiss}>
        {isMiss && say(text.nothingFound, { query: searched.trim() })}
      </p>
    </div>
  );
}

export function MarketplaceSearchRowContent({ row }: { row: MarketplaceSearchRow }): ReactNode {
  switch (row.kind) {
    case 'connector': {
      const { name, logoUrl, url } = row.server;
      return (
        <>
          <ConnectorIcon name={name} address={url} iconUrl={logoUrl} size={ICON_PX} />
          <span dir="auto">{name}</span>
        </>
      );
    }
    case 'mac-app':
      return (
        <>
          <Icon name={MAC_APP_ICONS[row.macApp.app]} aria-hidden />
          <span>{row.macApp.name}</span>
        </>
      );
    case 'plugin': {
      const { displayName, iconId, iconUrl } = row.entry;
      return (
        <>
          <ConnectorIcon name={displayName} {...{ iconId, iconUrl }} size={ICON_PX} />
          <span dir="auto">
            {displayName} <MarketplaceBadge entry={row.entry} />
          </span>
        </>
      );
    }
    case 'category':
      return (
        <>
          <Icon name={iconOfSection(row.category.key)} aria-hidden />
          <span>{row.category.label}</span>
        </>
      );
  }
}
