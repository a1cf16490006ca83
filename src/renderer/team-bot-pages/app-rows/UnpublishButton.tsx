import { useTeamBotUnpublish } from '../../bots/team-bot/publishing.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useAlert } from '../../client/notices/useAlert.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { shareFailureText } from '../../client/sharing/shareFailureText.ts';
import { canPublishBot, shareAudienceOf } from '../../client/team/teamBotRules.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { text } from './messages.ts';

/** Takes a published Bot back from its team. Draws nothing for one that isn't the viewer's to publish. */
export function UnpublishButton({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const alerts = useAlert();
  const showToast = useShowToast();
  const { name: agentName } = useAgentLabel(agent);
  const { status, unpublish } = useTeamBotUnpublish(agent.id, {
    onFailure: (error) =>
      showToast({
        kind: 'error',
        text: say(text.unpublishFailed, { agentName }),
        ...(error !== undefined && { description: shareFailureText(say, error) }),
      }),
  });
  if (!canPublishBot(agent) || shareAudienceOf(agent) !== 'shared') return null;
  const isPending = status === 'unpublishing';
  async function ask() {
    const isWanted = await alerts.raise({
      kind: 'confirm',
      title: say(text.unpublishTitle, { agentName }),
      description: say(text.unpublishDescription),
      confirmLabel: say(text.unpublish),
      destructive: true,
    });
    if (isWanted) unpublish();
  }
  return (
    <Button variant="ghost" tone="danger" size="xs" disabled={isPending} onClick={() => void ask()}>
      {say(isPending ? text.unpublishing : text.unpublish)}
    </Button>
  );
}
