import { useCatalogRetry } from '../../connectors/catalog/useCatalog.ts';
import { text as marketplaceText } from '../../connectors/marketplace/messages.ts';
import { KitFailureBanner } from '../../platform/app-kit/banner/retry.tsx';
import { InfoPaneEmptyCopy } from '../../platform/app-kit/info-pane/emptyStates.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** Shown in place of what only the marketplace knows, until that has been read. */
export function CatalogWait() {
  const say = useTranslate();
  const retry = useCatalogRetry();
  if (!retry) return <InfoPaneEmptyCopy>{say(text.loading)}</InfoPaneEmptyCopy>;
  return (
    <KitFailureBanner
      marks={{ 'data-read-state': 'failed' }}
      title={say(marketplaceText.loadFailed)}
      retry={{ isPending: false, run: retry }}
    />
  );
}
