import { type MouseEvent, useEffect, useRef } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { announce } from '../../platform/overlays/announcements.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { ChangesWithoutApprovalNote } from '../plugin-detail/ChangesWithoutApprovalNote.tsx';
import { ConnectorSuiteOutcome } from '../suites/SuiteOutcome.tsx';
import '../../platform/ui-kit/floating/floatingSurface.css';
import type { MarketplaceNotice } from './actions/notices.ts';
import { useMarketplace } from './marketplaceContext.ts';
import { text } from './messages.ts';
import type { MarketplaceTarget } from './model/targets.ts';
import type { Pane } from './panes.ts';

export type NewsEdge = 'start' | 'end';

/**
 * The news covers the half in which nothing was pressed, since the pressed row goes on working and may be cancelled
 * there.
 */
export function newsEdgeOf({ target, currentTarget }: MouseEvent<HTMLElement>): NewsEdge {
  const pane = currentTarget.getBoundingClientRect();
  const pressed = (target as Element).getBoundingClientRect();
  return pressed.top + pressed.bottom > pane.top + pane.bottom ? 'start' : 'end';
}

/** These pages show the tools of what the last action was about. */
const PLUGIN_PAGES: ReadonlySet<MarketplaceTarget['kind']> = new Set(['plugin', 'installed', 'setup']);

/** What the last action did, over the pane. */
export function MarketplaceNews({ pane, edge }: { pane: Pane; edge: NewsEdge }) {
  const { notice, setupForm, dismissNotice } = useMarketplace().actions;
  return (
    <div className="tamb-marketplace__news" data-edge={edge}>
      {notice && !setupForm && (
        <ActionNotice
          notice={notice}
          isOnItsPage={pane.kind === 'detail' && PLUGIN_PAGES.has(pane.target.kind)}
          onDismiss={dismissNotice}
        />
      )}
      <ConnectorSuiteOutcome />
    </div>
  );
}

const ICONS = { success: 'check-circle', pending: 'globe', error: 'exclamation-circle' } as const;

interface ActionNoticeProps {
  notice: MarketplaceNotice;
  /** Leaves out the link to tools that are already shown. */
  isOnItsPage: boolean;
  onDismiss(): void;
}

function ActionNotice({ notice, isOnItsPage, onDismiss }: ActionNoticeProps) {
  const say = useTranslate();
  const { data, open } = useMarketplace();
  const server =
    notice.kind === 'success'
      ? data.servers.find(({ id, name }) => id === notice.serverId || name === notice.serverName)
      : undefined;
  const news = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (document.hasFocus()) return undefined;
    // Screen readers miss what appears while the user is still in the browser, signing in.
    const tell = () => void announce(news.current?.innerText ?? '');
    addEventListener('focus', tell, { once: true });
    return () => removeEventListener('focus', tell);
  }, [notice]);
  return (
    <div
      ref={news}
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
          <ChangesWithoutApprovalNote
            server={server}
            onOpenTools={isOnItsPage ? undefined : () => open({ kind: 'installed', serverId: server.id })}
          />
        )}
      </span>
      <IconButton icon="close" variant="ghost" size="sm" aria-label={say(text.dismiss)} onClick={onDismiss} />
    </div>
  );
}
