import { isAccessGrantsOnlyBot, publishStateOf } from '../../../../foundation/model/bots/botSharing.ts';
import { botShareLinkOf } from '../../../../foundation/model/links/referenceLinks.ts';
import { useBotPublishability } from '../../team-bot/useBotPublishability.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { shareFailureText } from '../../../client/sharing/shareFailureText.ts';
import { canManageBot, isTeamBotSurface } from '../../../client/team/teamBotRules.ts';
import { useSharingDisabledReason } from '../../../client/team/useTeamBotFacts.ts';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { useCopiedFlag } from '../../../platform/clipboard/useCopyStatus.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { shareLinkOf } from '../../team-bot/publishButtons.tsx';
import { useTeamBotPublish } from '../../team-bot/publishing.ts';
import { type OpenTemplateDetails, useTemplateDetailsDialog } from '../details/useTemplateDetailsDialog.tsx';
import { text as shared } from '../messages.ts';
import { type Byline, TemplateByline } from '../TemplateByline.tsx';
import { CopyBotLinkButton } from './CopyBotLinkButton.tsx';
import { text } from './messages.ts';
import { TemplateEntries } from './TemplateEntries.tsx';
import { useSharePrompt, useTemplateMenu } from './useTemplateMenu.ts';

interface TemplateActionsMenuProps {
  agent: AgentRow;
  onOpenPublishedBotTemplate?: OpenTemplateDetails;
}

function teamEntryOf(agent: AgentRow): 'copy-link' | 'publish' | null {
  if (!isTeamBotSurface(agent)) return null;
  if (publishStateOf(agent) !== 'unpublished') return shareLinkOf(agent) ? 'copy-link' : null;
  return canManageBot(agent) ? 'publish' : null;
}

function bylineOf(agent: AgentRow): Byline | null {
  const name = agent.viewerIsOwner === false && agent.ownerDisplayName?.trim();
  if (name) return { kind: 'owner', name };
  // A Bot that is shared by grants alone has no byline: the grants say who sees it.
  if (isAccessGrantsOnlyBot(agent)) return null;
  return { kind: agent.published === false ? 'draft' : 'published' };
}

function TemplateActionsMenu({ agent, onOpenPublishedBotTemplate }: TemplateActionsMenuProps) {
  const say = useTranslate();
  const showToast = useShowToast();
  const menu = useTemplateMenu({ agent, canCreateFromSource: !isTeamBotSurface(agent) });
  const prompt = useSharePrompt(agent);
  const heldReason = useSharingDisabledReason();
  const [isCopied, copy] = useCopiedFlag();
  const { status, publish } = useTeamBotPublish(agent.id, {
    onFailure: (error) =>
      showToast({ kind: 'error', text: shareFailureText(say, error, shared.publishFailed) }),
  });
  const entry = teamEntryOf(agent);
  const publishability = useBotPublishability(agent, entry === 'publish');
  const teamEntry = entry === 'publish' && publishability === 'not-publishable' ? null : entry;
  if (!teamEntry && !menu.isShown) return null;
  const byline = bylineOf(agent);
  const isPublishing = status === 'publishing';
  return (
    <KitMenu.Root onOpenChange={(isOpen) => isOpen && menu.reload()}>
      <KitMenu.Trigger>
        <IconButton
          icon={isCopied ? 'check' : 'ellipsis'}
          rounded
          size="lg"
          aria-label={say(text.templateActions)}
          title={say(text.templateActions)}
        />
      </KitMenu.Trigger>
      <KitMenu.Content placement="bottom-end" aria-label={say(text.templateOptions)}>
        {teamEntry && (
          <KitMenu.Section title={byline && <TemplateByline byline={byline} />}>
            {teamEntry === 'copy-link' ? (
              <KitMenu.Item
                leading={<Icon name="link" />}
                onSelect={() => void copy(botShareLinkOf(agent.id))}
              >
                {say(shared.copyLink)}
              </KitMenu.Item>
            ) : (
              <KitMenu.Item
                leading={<Icon name="people" />}
                description={heldReason}
                tooltip={heldReason}
                disabled={isPublishing || heldReason !== null || publishability !== 'publishable'}
                onSelect={() => publish()}
              >
                {say(isPublishing ? shared.publishing : text.publishToTeam)}
              </KitMenu.Item>
            )}
          </KitMenu.Section>
        )}
        {menu.isShown && (
          <KitMenu.Section>
            <TemplateEntries
              {...{ agent, menu, prompt }}
              look="rows"
              onOpenDetails={onOpenPublishedBotTemplate}
            />
          </KitMenu.Section>
        )}
      </KitMenu.Content>
    </KitMenu.Root>
  );
}

/** The menu with the dialog that it opens, for the head of the info pane. */
export function TemplateActions({ agent }: { agent: AgentRow }) {
  const details = useTemplateDetailsDialog(agent.id);
  return (
    <>
      {teamEntryOf(agent) === 'copy-link' && <CopyBotLinkButton agentId={agent.id} />}
      <TemplateActionsMenu agent={agent} onOpenPublishedBotTemplate={details.open} />
      {details.dialog}
    </>
  );
}
