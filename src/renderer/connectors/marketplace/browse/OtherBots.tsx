import { use, useEffect, useId } from 'react';
import type { MarketplaceListing } from '../../../../contracts/host/botContents.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { BotListingAvatar } from '../../bot-listings/ListingAvatar.tsx';
import { PluginsGrid, PluginsGroupAction } from '../grid/PluginsGroup.tsx';
import { useMarketplace } from '../marketplaceContext.ts';
import { text } from './messages.ts';
import { SectionFrame } from './CatalogSection.tsx';
import { PluginsRow, ROW_ICON_PX } from './PluginsRow.tsx';

interface OtherBotsProps {
  limit?: number;
  isPage?: boolean;
  onViewAll?: () => void;
}

/** Bots that anybody can have a copy of. Those that are featured stand first. */
export function OtherBots({ limit, isPage = false, onViewAll }: OtherBotsProps) {
  const say = useTranslate();
  const titleId = useId();
  const { botMarketplace } = useClient();
  useEffect(() => void botMarketplace.preload(), [botMarketplace]);
  const found = useStoreSelector(botMarketplace.snapshots, shownValue);
  if (!found) return null;
  const listings = [
    ...new Map(
      [...found.featuredListings, ...found.listings].map((listing) => [listing.slug, listing]),
    ).values(),
  ];
  if (listings.length === 0) return null;
  const hasMore = limit !== undefined && listings.length > limit;
  return (
    <SectionFrame
      isPage={isPage}
      title={say(text.otherBots)}
      titleId={titleId}
      action={hasMore && onViewAll && <PluginsGroupAction label={say(text.viewAll)} onAction={onViewAll} />}
    >
      <PluginsGrid labelledBy={titleId}>
        {listings.slice(0, limit).map((listing) => (
          <BotListingRow key={listing.slug} listing={listing} />
        ))}
      </PluginsGrid>
    </SectionFrame>
  );
}

function BotListingRow({ listing }: { listing: MarketplaceListing }) {
  const say = useTranslate();
  const { open } = useMarketplace();
  const addBot = use(ShellActionsContext)?.importBotTemplate;
  const { slug, name, description, shareId } = listing;
  return (
    <PluginsRow
      icon={<BotListingAvatar listing={listing} sizePx={ROW_ICON_PX} />}
      name={name}
      subtitle={description}
      action={
        addBot && (
          <Button
            size="sm"
            variant="secondary"
            aria-label={say(text.addNamed, { name })}
            onClick={() => addBot(shareId, undefined, { isOver: true })}
          >
            {say(text.add)}
          </Button>
        )
      }
      onOpen={() => open({ kind: 'bot', botSlug: slug })}
    />
  );
}
