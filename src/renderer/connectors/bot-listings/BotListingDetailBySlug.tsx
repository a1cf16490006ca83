import { useClient } from '../../client/useClient.tsx';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

export interface BotListingDetailBySlugProps {
  botSlug: string;
  /** Makes a Bot from the template of this share id. */
  onAdd?: (shareId: string) => void;
}

/** The page of a published Bot. */
export function BotListingDetailBySlug({ botSlug }: BotListingDetailBySlugProps) {
  const { botMarketplace } = useClient();
  const listing = useStoreSelector(botMarketplace.snapshots, (state) =>
    shownValue(state)?.listings.find(({ slug }) => slug === botSlug),
  );
  return <KitText as="h1">{listing?.name}</KitText>;
}
