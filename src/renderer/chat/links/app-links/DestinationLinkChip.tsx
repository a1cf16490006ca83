import { useCallback, useContext } from 'react';
import type { AppLink } from '../../../../foundation/deeplink/appLinks.ts';
import { useFeatureGateState } from '../../../client/experiments/featureGates.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { useShownTranscript } from '../../references/shownTranscript.ts';
import { appLinkOpenAction } from './appLinkOpenAction.ts';
import { classifyAppLink } from './classifyAppLink.ts';
import { describeDestination } from './destinationPreviews.ts';
import { LinkDestinationChip } from './LinkDestinationChip.tsx';
import { OnePasswordLinkChip } from './OnePasswordLinkChip.tsx';
import { PluginLinkChip } from './PluginLinkChip.tsx';
import { RoutineLinkChip } from './RoutineLinkChip.tsx';
import { TemplateLinkChip } from './TemplateLinkChip.tsx';
import { TaskLinkOf } from './TaskLinkOf.tsx';

/** A link into the app, named after where it leads. One that leads nowhere shows only its label. */
export function DestinationLinkChip({ link, botLabel }: { link: AppLink; botLabel: string }) {
  const say = useTranslate();
  const shell = useContext(ShellActionsContext);
  const currentAgentId = useShownTranscript()?.agentId;
  const kind = classifyAppLink(link);
  const linkedAgentId = link.route === 'sidebar' ? link.agent : 'agentId' in kind ? kind.agentId : undefined;
  const agentId = linkedAgentId ?? currentAgentId ?? '';
  const agent = useStoreSelector(
    useClient().roster.snapshots,
    useCallback((roster) => roster.agentsById.get(agentId), [agentId]),
  );
  const isMessagingOff = useFeatureGateState('orvo_bot_messaging') === 'off';
  if (kind.kind === 'task') return <TaskLinkOf taskId={kind.taskId} owner={agent} botLabel={botLabel} />;
  if (link.route === 'sidebar' && link.automation && agent)
    return <RoutineLinkChip {...{ link, agent, botLabel }} automationId={link.automation} />;
  if (link.route === 'plugin-native' && link.id === 'onepassword')
    return <OnePasswordLinkChip link={link} botLabel={botLabel} />;
  if (link.route === 'plugin-add') return <PluginLinkChip link={link} botLabel={botLabel} />;
  if (link.route === 'bot-template') return <TemplateLinkChip link={link} botLabel={botLabel} />;
  const preview = describeDestination(link, { say, agent, botLabel, isMessagingOff });
  if (!preview) return botLabel;
  return <LinkDestinationChip preview={preview} open={appLinkOpenAction(link, shell, currentAgentId)} />;
}
