import { use, useEffect } from 'react';
import { countAnswerOf } from '../../../../card-formats/teamSharedSetup.ts';
import type { BotPlugin } from '../../../../contracts/host/botContents.ts';
import type { EffectivePlugin } from '../../../../contracts/host/connectors.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { useClient } from '../../../client/useClient.tsx';
import { PluginIcon } from '../../../connectors/catalog/PluginIcon.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { text } from '../messages.ts';
import { SlotActions } from '../SlotFrame.tsx';
import { SlotRead } from '../SlotRead.tsx';
import { TickList, TickRow } from '../TickRow.tsx';
import type { SlotCard } from '../useSlotCard.ts';
import { registerProposedPlugins } from './proposedPlugins.ts';
import { applyPlugins, pluginResultOf, pluginRowsOf } from './pluginRows.ts';

export function PluginsBody({ card }: { card: SlotCard }) {
  const { orvoBotPlugins, mcp } = useClient();
  const { snapshotsFor, refresh } = orvoBotPlugins;
  return (
    <SlotRead card={card} snapshots={snapshotsFor(card.agentId)} refresh={() => refresh(card.agentId)}>
      {(listing) => (
        <SlotRead
          card={card}
          snapshots={mcp.effectivePluginsSnapshots}
          refresh={() => void mcp.refreshEffectivePlugins()}
        >
          {(own) => <PluginChoice card={card} linked={listing?.plugins ?? []} owned={own?.all ?? []} />}
        </SlotRead>
      )}
    </SlotRead>
  );
}

interface PluginChoiceProps {
  card: SlotCard;
  linked: readonly BotPlugin[];
  owned: readonly EffectivePlugin[];
}

function PluginChoice({ card, linked, owned }: PluginChoiceProps) {
  const say = useTranslate();
  const { orvoBotPlugins } = useClient();
  const openCustomize = use(ShellActionsContext)?.openCustomize;
  const { agentId } = card;
  const rows = pluginRowsOf(card.slot, linked, owned).map((row) => ({
    ...row,
    isWanted: card.isTicked(row.pluginId, row.done || (row.checked && card.isCurrent)),
  }));
  const changed = rows.filter(({ done, isWanted }) => done !== isWanted);
  const shownIds = rows.map(({ pluginId }) => pluginId).join('\0');
  const isProposing = card.isCurrent && !card.isReadOnly && shownIds !== '';
  useEffect(
    () => (isProposing ? registerProposedPlugins(agentId, shownIds.split('\0')) : undefined),
    [agentId, isProposing, shownIds],
  );
  const added = changed.filter(({ done }) => !done).map(({ pluginId }) => pluginId);
  const removed = changed.filter(({ done }) => done).map(({ pluginId }) => pluginId);

  const apply = () =>
    card.run('team-carry-over', async () => {
      const now = await applyPlugins({ linked, added, removed }, (edit) =>
        orvoBotPlugins.edit(agentId, edit),
      );
      const { plugins, gaps } = pluginResultOf(card.setup, now, owned);
      card.change({
        resultLines: [
          ...(plugins === 0 ? [say(card.setup.setup ? text.nothingAdded : text.nothingCarried)] : []),
          ...gaps.map((gap) => say(text.gap, { 0: gap.automationName, 1: gap.pluginDisplayName })),
        ],
      });
      await card.finish(countAnswerOf(plugins));
    });

  return (
    <>
      <TickList>
        {rows.map(({ pluginId, displayName, reason, done, isWanted }) => (
          <TickRow
            key={pluginId}
            title={displayName}
            icon={<PluginIcon pluginId={pluginId} name={displayName} size={24} />}
            trailing={
              openCustomize && (
                <Button
                  size="sm"
                  variant="ghost"
                  aria-label={say(text.openPlugin, { name: displayName })}
                  onClick={() => openCustomize({ kind: 'plugin', id: pluginId })}
                >
                  {say(text.details)}
                </Button>
              )
            }
            detail={reason}
            isTicked={isWanted}
            isDone={done}
            isDisabled={card.isLocked}
            onTick={(isTicked) => card.tick([pluginId], isTicked)}
          />
        ))}
      </TickList>
      <SlotActions
        card={card}
        apply={{ count: added.length, run: apply }}
        carriedCount={pluginResultOf(card.setup, linked, owned).plugins}
      />
    </>
  );
}
