import { useClient } from '../../client/useClient.tsx';
import { KitBanner } from '../../platform/app-kit/banner/KitBanner.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useMarketplace } from './marketplaceContext.ts';
import { text } from './messages.ts';

/** What couldn't be read. The rest of the marketplace goes on. */
export function ReadFailures() {
  const say = useTranslate();
  const { mcp } = useClient();
  const { hasCatalogFailed, hasInstalledFailed } = useMarketplace().data;
  if (!hasCatalogFailed && !hasInstalledFailed) return null;
  const retry = () => {
    if (hasCatalogFailed) reportOutcome('mcp-catalog', mcp.refreshCatalog());
    if (!hasInstalledFailed) return;
    mcp.refreshServers();
    reportOutcome('effective-plugins', mcp.refreshEffectivePlugins());
  };
  return (
    <KitBanner<'retry'>
      className="tamb-marketplace__failure"
      banner={{
        tone: 'neutral',
        icon: { kind: 'glyph', name: 'cloud-off' },
        announce: 'alert',
        title: say(hasCatalogFailed ? text.loadFailed : text.installedFailed),
        body: say(text.loadFailedHint),
        actions: [
          {
            kind: 'button',
            emphasis: 'secondary',
            label: say(text.retry),
            intent: 'retry',
            availability: 'ready',
          },
        ],
        dismiss: { kind: 'none' },
      }}
      onIntent={retry}
    />
  );
}
