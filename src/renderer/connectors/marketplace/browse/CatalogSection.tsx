import { type ComponentProps, type ReactNode, useId, useState } from 'react';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import type { CatalogEntry } from '../../catalog/catalogEntry.ts';
import { PluginsGrid, PluginsGroup, PluginsGroupAction, PluginsShowAll } from '../grid/PluginsGroup.tsx';
import { HeroGroup } from '../../plugin-detail/frame.tsx';
import { text } from './messages.ts';
import { CatalogRow } from './CatalogRow.tsx';

/** More would make the page late. */
const FIRST_ROWS = 40;

interface SectionFrameProps extends ComponentProps<typeof PluginsGroup> {
  isPage: boolean;
}

export const SectionFrame = ({ isPage, ...group }: SectionFrameProps) =>
  isPage ? <HeroGroup {...group} isPageTitle /> : <PluginsGroup {...group} />;

interface MarketplaceCatalogSectionProps {
  title: string;
  items: readonly CatalogEntry[];
  /** If set, only this many are shown here. */
  limit?: number;
  showsMarketplace?: boolean;
  /** It has a page to itself. */
  isPage?: boolean;
  onViewAll?: () => void;
}

/** Entries of the catalogue under one heading. */
export function MarketplaceCatalogSection(props: MarketplaceCatalogSectionProps) {
  const { title, items, limit, showsMarketplace = false, isPage = false, onViewAll } = props;
  const say = useTranslate();
  const titleId = useId();
  const [isWhole, setWhole] = useState(false);
  const shown = isWhole ? items : items.slice(0, limit ?? FIRST_ROWS);
  const hasMore = shown.length < items.length;
  let action: ReactNode;
  if (hasMore && onViewAll) action = <PluginsGroupAction label={say(text.viewAll)} onAction={onViewAll} />;
  return (
    <SectionFrame {...{ title, titleId, action, isPage }}>
      <PluginsGrid labelledBy={titleId}>
        {shown.map((entry) => (
          <CatalogRow key={entry.id} {...{ entry, showsMarketplace }} />
        ))}
      </PluginsGrid>
      {hasMore && limit === undefined && (
        <PluginsShowAll
          hiddenLabel={say(text.showAll, { count: items.length })}
          onShowAll={() => setWhole(true)}
        />
      )}
    </SectionFrame>
  );
}
