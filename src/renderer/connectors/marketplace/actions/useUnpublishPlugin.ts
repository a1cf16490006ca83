import type { EffectivePlugin } from '../../../../contracts/host/connectors.ts';
import { useAlert } from '../../../client/notices/useAlert.ts';
import { useClient } from '../../../client/useClient.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import type { CatalogEntry } from '../../catalog/catalogEntry.ts';
import { text } from './messages.ts';
import type { MarketplaceNotice } from './notices.ts';

interface UnpublishDeps {
  effectivePlugins: ReadonlyMap<string, EffectivePlugin>;
  agentId: string | null;
  dismissNotice(): void;
  tell(kind: MarketplaceNotice['kind'], words: string): void;
  tellFailure(error: unknown, subject: string): void;
  onGone(): void;
}

/** Takes a plugin back from the team, once the user has agreed to what that means. */
export function useUnpublishPlugin(deps: UnpublishDeps) {
  const { effectivePlugins, agentId, dismissNotice, tell, tellFailure, onGone } = deps;
  const say = useTranslate();
  const { mcp, workflows } = useClient();
  const { raise } = useAlert();
  return async (
    entry: CatalogEntry,
    { isPublishedByViewer }: { isPublishedByViewer: boolean },
  ): Promise<void> => {
    const { id: pluginId, displayName: name } = entry;
    const plugin = effectivePlugins.get(pluginId);
    const teamId = plugin?.unpublishableFromTeamId;
    if (teamId === undefined || agentId === null) return;
    dismissNotice();
    try {
      const isCopyKept = await workflows.own.hasRestorablePluginListingCopy(pluginId);
      const description = isPublishedByViewer
        ? isCopyKept
          ? text.unpublishOwn
          : text.unpublishOwnForGood
        : isCopyKept
          ? text.unpublishOther
          : text.unpublishOtherForGood;
      const isConfirmed = await raise({
        kind: 'confirm',
        title: say(text.unpublishTitle, { name }),
        description: say(description),
        confirmLabel: say(text.unpublish),
        cancelLabel: say(text.cancel),
        destructive: true,
        initialFocus: 'cancel',
      });
      if (!isConfirmed) return;
      await workflows.own.unpublishPluginListing({ agentId, pluginId, teamId });
      reportOutcome('unpublished-plugin', mcp.reconcileUnpublishedPlugin(pluginId));
      tell('success', say(text.unpublished, { name }));
      reportOutcome('mcp-catalog', mcp.refreshCatalog());
      onGone();
    } catch (error) {
      tellFailure(error, name);
    }
  };
}
