import { useContext } from 'react';
import type { AppLink } from '../../../../foundation/deeplink/appLinks.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../../foundation/resources/readState.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { useClient } from '../../../client/useClient.tsx';
import { knownConnectorIcon } from '../../../platform/brand-icons/knownConnectorIcon.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { appLinkOpenAction } from './appLinkOpenAction.ts';
import { LinkDestinationChip } from './LinkDestinationChip.tsx';
import { text } from './messages.ts';

interface PluginLinkChipProps {
  link: Extract<AppLink, { route: 'plugin-add' }>;
  botLabel: string;
}

const noLogo = createCell<ReadState<string | null>>({ status: 'empty' });

/** Shows the plugin's name once the catalogue has loaded, and the Bot's words for a plugin that the catalogue lacks. */
export function PluginLinkChip({ link, botLabel }: PluginLinkChipProps) {
  const say = useTranslate();
  const shell = useContext(ShellActionsContext);
  const { mcp } = useClient();
  const plugin = useStoreSelector(mcp.catalogSnapshots, (state) =>
    shownValue(state)?.plugins.find(({ id }) => id === link.id),
  );
  const isLoading = useStoreSelector(mcp.catalogSnapshots, ({ status }) => status === 'loading');
  const hasServer = useStoreSelector(
    mcp.serverSnapshots,
    (state) => shownValue(state)?.servers.some(({ pluginId }) => pluginId === link.id) === true,
  );
  const isEffective = useStoreSelector(
    mcp.effectivePluginsSnapshots,
    (state) => shownValue(state)?.byId.has(link.id) === true,
  );
  const iconId = plugin && knownConnectorIcon(plugin.displayName)?.iconId;
  const logoUrl = iconId ? undefined : plugin?.iconUrl;
  const logo = useStoreSelector(logoUrl ? mcp.pluginLogoSnapshotsFor(logoUrl) : noLogo, shownValue);
  const publisher = plugin?.publisher?.displayName;
  const isOffered = plugin && !hasServer && !isEffective;
  if (!plugin && !isLoading) return botLabel;
  return (
    <LinkDestinationChip
      preview={{
        title: plugin?.displayName ?? (botLabel || say(text.plugin)),
        isLoading,
        byline: publisher ? say(text.byPublisher, { name: publisher }) : say(text.plugin),
        ...(plugin && { description: plugin.description }),
        icon: plugin
          ? { kind: 'plugin', name: plugin.displayName, iconId, iconUrl: logo || undefined }
          : { kind: 'glyph', name: 'plug' },
        actionLabel: say(isOffered ? text.addFromPlugins : text.openInPlugins),
      }}
      open={plugin && appLinkOpenAction(link, shell, undefined)}
    />
  );
}
