import { useId } from 'react';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { PluginAddedChip } from '../grid/chips.tsx';
import { PluginsGroup, PluginsGroupAction } from '../grid/PluginsGroup.tsx';
import type { MacAppKey } from '../../mac-apps/macApps.ts';
import { MacAppRows, MacAppsList } from '../../mac-apps/MacAppsList.tsx';
import { useConnectedMacApps, useMacCategory, useVisibleMacApps } from '../../mac-apps/visibleApps.ts';
import { text } from './messages.ts';
import { text as statusText } from '../grid/messages.ts';
import { SectionFrame } from './CatalogSection.tsx';
import { SHELF_LIMIT } from './shelves.ts';

interface ThisMacProps {
  onOpenApp(app: MacAppKey): void;
}

const ConnectedBadge = () => <PluginAddedChip>{useTranslate()(statusText.connected)}</PluginAddedChip>;

/** The apps of this Mac, as one of the shelves. */
export function ThisMacShelf({
  apps,
  onOpenApp,
  onViewAll,
}: ThisMacProps & { apps: readonly MacAppKey[]; onViewAll?: () => void }) {
  const say = useTranslate();
  const titleId = useId();
  const hasMore = apps.length > SHELF_LIMIT;
  return (
    <PluginsGroup
      title={say(text.thisMac)}
      titleId={titleId}
      action={hasMore && onViewAll && <PluginsGroupAction label={say(text.viewAll)} onAction={onViewAll} />}
    >
      <MacAppRows
        apps={apps.slice(0, SHELF_LIMIT)}
        connectedBadge={<ConnectedBadge />}
        labelledBy={titleId}
        onOpenApp={onOpenApp}
      />
    </PluginsGroup>
  );
}

/** All apps of this Mac. */
export function ThisMacSection({ onOpenApp }: ThisMacProps) {
  const say = useTranslate();
  const titleId = useId();
  return (
    <SectionFrame isPage title={say(text.thisMac)} titleId={titleId}>
      <MacAppsList connectedBadge={<ConnectedBadge />} labelledBy={titleId} onOpenApp={onOpenApp} />
    </SectionFrame>
  );
}

/** The connected apps that a search finds. */
export function ThisMacSearchSection({ query, onOpenApp }: ThisMacProps & { query: string }) {
  const say = useTranslate();
  const titleId = useId();
  const isOffered = useMacCategory({ enabled: true }) !== null;
  const apps = useConnectedMacApps(useVisibleMacApps(query));
  if (!isOffered || apps.length === 0) return null;
  return (
    <PluginsGroup title={say(text.thisMac)} titleId={titleId}>
      <MacAppRows
        apps={apps}
        connectedBadge={<ConnectedBadge />}
        labelledBy={titleId}
        onOpenApp={onOpenApp}
      />
    </PluginsGroup>
  );
}
