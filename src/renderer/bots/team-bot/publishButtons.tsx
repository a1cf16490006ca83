import { botShareLinkOf } from '../../../foundation/model/links/referenceLinks.ts';
import { useBotPublishability } from './useBotPublishability.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { shareFailureText } from '../../client/sharing/shareFailureText.ts';
import { canPublishBot, shareAudienceOf } from '../../client/team/teamBotRules.ts';
import { useSharingDisabledReason } from '../../client/team/useTeamBotFacts.ts';
import { useClient } from '../../client/useClient.tsx';
import { CopyStateLabel } from '../../platform/app-kit/text/CopyStateLabel.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useCopiedFlag } from '../../platform/clipboard/useCopyStatus.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { text } from './messages.ts';
import { useTeamBotPublish } from './publishing.ts';

export const shareLinkOf = (bot: AgentRow): string | null =>
  shareAudienceOf(bot) === 'shared' ? botShareLinkOf(bot.id) : null;

/** Shown for a draft that is ready for others. */
export function PublishToTeamButton({ bot, onPublished }: { bot: AgentRow; onPublished?: () => void }) {
  const say = useTranslate();
  const showToast = useShowToast();
  const { teamPolicy } = useClient();
  const heldReason = useSharingDisabledReason();
  const isDraft = canPublishBot(bot) && shareAudienceOf(bot) === 'private';
  const publishability = useBotPublishability(bot, isDraft);
  const { status, publish } = useTeamBotPublish(bot.id, {
    onFailure: (error) => showToast({ kind: 'error', text: shareFailureText(say, error, text.notPublished) }),
    ...(onPublished && { onPublished }),
  });
  if (!isDraft || publishability !== 'publishable') return null;

  // The administrator may have allowed it since the policy was read.
  const pressHeld = async () => {
    await teamPolicy.refresh();
    const policy = teamPolicy.snapshots.get();
    if (policy.status === 'ready' && policy.value.teamBotSharingAllowed) publish();
  };
  const isPublishing = status === 'publishing';
  return (
    <Tooltip content={heldReason} disabled={heldReason === null}>
      <Button
        variant={heldReason ? 'secondary' : 'primary'}
        tone="monochrome"
        size="md"
        disabled={isPublishing}
        aria-description={heldReason ?? undefined}
        onClick={heldReason ? () => void pressHeld() : publish}
      >
        {say(isPublishing ? text.publishing : text.publish)}
      </Button>
    </Tooltip>
  );
}

export function CopyShareLinkButton({ bot }: { bot: AgentRow }) {
  const say = useTranslate();
  const [isCopied, copy] = useCopiedFlag();
  const link = shareLinkOf(bot);
  return (
    <Button
      variant="primary"
      tone="monochrome"
      size="md"
      title={say(text.copyLinkTitle)}
      leadingIcon={isCopied ? 'check' : 'link'}
      disabled={link === null}
      onClick={() => link && void copy(link)}
    >
      <CopyStateLabel isCopied={isCopied} />
    </Button>
  );
}
