import { useContext } from 'react';
import type { AppLink } from '../../../../foundation/deeplink/appLinks.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { appLinkOpenAction } from './appLinkOpenAction.ts';
import { LinkDestinationChip } from './LinkDestinationChip.tsx';
import { text } from './messages.ts';

interface PluginLinkChipProps {
  link: Extract<AppLink, { route: 'plugin-add' }>;
  botLabel: string;
}

/** Goes by the plugin's name, once the catalogue has told it. */
export function PluginLinkChip({ link, botLabel }: PluginLinkChipProps) {
  const say = useTranslate();
  const shell = useContext(ShellActionsContext);
  const plugin = useStoreSelector(useClient().mcp.catalogSnapshots, (state) =>
    shownValue(state)?.plugins.find(({ id }) => id === link.id),
  );
  return (
    <LinkDestinationChip
      preview={{
        title: plugin?.displayName ?? (botLabel || say(text.plugin)),
        byline: say(text.plugin),
        ...(plugin && { description: plugin.description }),
        icon: { kind: 'glyph', name: 'plug' },
        actionLabel: say(text.openInPlugins),
      }}
      open={appLinkOpenAction(link, shell, undefined)}
    />
  );
}
