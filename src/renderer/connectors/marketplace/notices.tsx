import { KitBanner } from '../../platform/app-kit/banner/KitBanner.tsx';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { UnaskedChanges } from '../plugin-detail/UnaskedChanges.tsx';
import '../../platform/ui-kit/floating/floatingSurface.css';
import type { MarketplaceNotice } from './actions/notices.ts';
import { useMarketplace } from './marketplaceContext.ts';
import { text } from './messages.ts';

const ICONS = { success: 'check-circle', pending: 'globe', error: 'exclamation-circle' } as const;

interface ActionNoticeProps {
  notice: MarketplaceNotice;
  /** Leaves out the way to tools that are shown already. */
  isOnItsPage: boolean;
  onDismiss(): void;
}

/** What the last action did. */
export function ActionNotice({ notice, isOnItsPage, onDismiss }: ActionNoticeProps) {
  const say = useTranslate();
  const { data, open } = useMarketplace();
  const server =
    notice.kind === 'success'
      ? data.servers.find(({ id, name }) => id === notice.serverId || name === notice.serverName)
      : undefined;
  return (
    <div
      className="tamb-plugins-notice ui-floating"
      role={notice.kind === 'error' ? 'alert' : 'status'}
      data-tone={notice.kind}
    >
      <Icon name={ICONS[notice.kind]} />
      <span dir="auto">
        {notice.subject && (
          <>
            <b>
              <bdi>{notice.subject}</bdi>
            </b>{' '}
          </>
        )}
        {notice.text}
        {server && (
          <UnaskedChanges
            server={server}
            onOpenTools={isOnItsPage ? undefined : () => open({ kind: 'installed', serverId: server.id })}
          />
        )}
      </span>
      <IconButton icon="close" variant="ghost" size="sm" aria-label={say(text.dismiss)} onClick={onDismiss} />
    </div>
  );
}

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
