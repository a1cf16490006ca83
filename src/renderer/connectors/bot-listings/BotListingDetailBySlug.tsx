import { useEffect } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { text as detailText } from '../plugin-detail/messages.ts';
import { BotListingDetail } from './BotListingDetail.tsx';
import { text } from './messages.ts';

export interface BotListingDetailBySlugProps {
  botSlug: string;
  /** Makes a Bot from the template of this share id. */
  onAdd?: (shareId: string) => void;
}

/** The page of a published Bot. */
export function BotListingDetailBySlug({ botSlug, onAdd }: BotListingDetailBySlugProps) {
  const say = useTranslate();
  const { botMarketplace } = useClient();
  useEffect(() => void botMarketplace.preload(), [botMarketplace]);
  const status = useStoreSelector(botMarketplace.snapshots, (state) => state.status);
  const listing = useStoreSelector(botMarketplace.snapshots, (state) => {
    const found = shownValue(state);
    return found && [...found.listings, ...found.featuredListings].find(({ slug }) => slug === botSlug);
  });
  if (listing) return <BotListingDetail listing={listing} onAdd={onAdd} />;
  if (status === 'failed')
    return (
      <KitText as="p" role="alert" className="tamb-listing-wait">
        {say(text.listFailed)}{' '}
        <Button size="sm" onClick={() => void botMarketplace.retry()}>
          {say(detailText.retry)}
        </Button>
      </KitText>
    );
  return status === 'loading' ? (
    <span role="status" aria-label={say(text.loading)} className="tamb-listing-wait">
      <KitSpinner size="md" />
    </span>
  ) : (
    <KitText as="p" role="status" className="tamb-listing-wait">
      {say(text.notFound)}
    </KitText>
  );
}
