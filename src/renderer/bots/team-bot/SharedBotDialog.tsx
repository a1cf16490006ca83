import { shownValue } from '../../../foundation/resources/readState.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { BotTemplateDetailsDialog } from '../templates/details/BotTemplateDetailsDialog.tsx';
import { PublishToTeamButton, shareLinkOf } from './publishButtons.tsx';
import { sharedBotTemplateOf } from './sharedBotTemplate.ts';

export function SharedBotDialog({ botId, onClose }: { botId: string; onClose(): void }) {
  const { roster, workflows, orvoBotPlugins } = useClient();
  const bot = useStoreSelector(roster.snapshots, ({ agentsById }) => agentsById.get(botId));
  const { name } = useAgentLabel(bot);
  const carried = shownValue(useStore(workflows.botSkills.snapshotsFor(botId)));
  const linked = shownValue(useStore(orvoBotPlugins.snapshotsFor(botId)));
  if (!bot) return null;
  const skills = carried?.map((skill) => ({
    name: skill.name,
    description: skill.description,
    content: skill.body,
  }));
  const plugins = linked?.plugins
    .filter(({ isBotSkills }) => !isBotSkills)
    .map(({ pluginId, displayName, name: ownName, description }) => ({
      pluginId,
      name: displayName || ownName,
      description,
    }));
  return (
    <BotTemplateDetailsDialog
      template={sharedBotTemplateOf(bot, { name, shareUrl: shareLinkOf(bot) ?? '', skills, plugins })}
      action={<PublishToTeamButton bot={bot} />}
      onClose={onClose}
    />
  );
}
