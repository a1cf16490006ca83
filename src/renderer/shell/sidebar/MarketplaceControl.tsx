import type { ShellActions } from '../../client/shellActions.ts';
import { OpenPluginsRailButton, useOpenPluginsButton } from '../../connectors/catalog/OpenPluginsButton.tsx';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import './sidebarPlaces.css';

type Open = NonNullable<ShellActions['openCustomize']>;

interface MarketplaceControlProps {
  place: 'rail' | 'bottom';
  onOpen: Open;
}

export const MarketplaceControl = ({ place, onOpen }: MarketplaceControlProps) =>
  place === 'rail' ? <OpenPluginsRailButton onOpenPlugins={onOpen} /> : <MarketplaceRow onOpen={onOpen} />;

function MarketplaceRow({ onOpen }: { onOpen: Open }) {
  const say = useTranslate();
  const { isBusy, open, prepare } = useOpenPluginsButton(onOpen);
  return (
    <div className="tamb-sidebar-place" data-placement="bottom">
      <button
        type="button"
        className="tamb-sidebar-place__row"
        aria-busy={isBusy || undefined}
        onClick={open}
        onFocus={prepare}
        onPointerEnter={prepare}
      >
        {isBusy ? <KitSpinner size="sm" /> : <Icon name="grid-plus" />}
        {say(text.marketplace)}
      </button>
    </div>
  );
}
