import { createPortal } from 'react-dom';
import { useClient } from '../../client/useClient.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { usePortalContainer } from '../../platform/overlays/overlayLayer.tsx';
import { shellCovers } from '../../platform/overlays/shellCovers.ts';
import { useLayer } from '../../platform/overlays/useLayer.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';
import './offlineBanner.css';

export function OfflineBanner() {
  const say = useTranslate();
  const container = usePortalContainer();
  const { style } = useLayer('tooltip', true);
  const isOverView = useStoreSelector(shellCovers.regions, (regions) => regions.size > 0);
  // A box that still answers lies on this computer or its own network, and nothing is amiss.
  const isOffline = useStoreSelector(
    useClient().connection.snapshots,
    ({ isOnline, isStreamLive }) => !isOnline && !isStreamLive,
  );
  if (!isOffline) return null;
  const title = (
    <>
      {say(text.offline)} <span className="tamb-offline-banner__hint">{say(text.offlineHint)}</span>
    </>
  );
  return createPortal(
    <div
      className="tamb-offline-banner"
      data-offline-banner=""
      data-over-view={isOverView || undefined}
      style={style}
    >
      <KitNotice icon="plug-slash" title={title} />
    </div>,
    container ?? document.body,
  );
}
