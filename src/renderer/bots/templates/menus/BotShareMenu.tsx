import { useEffect } from 'react';
import { useFeatureGate, useLogGateExposure } from '../../../client/experiments/featureGates.ts';
import { type AgentRow, isServerHosted } from '../../../client/roster/agentRow.ts';
import { useMainAgent } from '../../../client/roster/useMainAgent.ts';
import { isPrivateToViewer } from '../../../client/team/teamBotRules.ts';
import { useHasTeam, useSharingDisabledReason } from '../../../client/team/useTeamBotFacts.ts';
import { MULTIPLAYER_GATE } from '../../../client/transcript/viewedSession.ts';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { ShareButton } from '../../../platform/app-kit/buttons/ShareButton.tsx';
import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import type { OpenTemplateDetails } from '../details/useTemplateDetailsDialog.tsx';
import { text } from './messages.ts';
import { TemplateEntries } from './TemplateEntries.tsx';
import { TeamPicture } from './tilePictures.tsx';
import { useSharePrompt, useTemplateMenu } from './useTemplateMenu.ts';

interface BotShareMenuProps {
  agent: AgentRow;
  placement?: 'chat-header' | 'pane-header' | undefined;
  onOpenPublishedBotTemplate?: OpenTemplateDetails | undefined;
}

function useHasTeamCopyTile(agent: AgentRow): boolean {
  const hasTeam = useHasTeam();
  const main = useMainAgent();
  const logExposure = useLogGateExposure();
  const isOwnBot = !agent.isGroup && agent.viewerIsOwner !== false;
  const isOffered =
    hasTeam && isOwnBot && isServerHosted(agent) && main.kind === 'known' && main.agentId !== agent.id;
  useEffect(() => {
    if (isOffered) logExposure(MULTIPLAYER_GATE);
  }, [isOffered, logExposure]);
  return useFeatureGate(MULTIPLAYER_GATE) && isOffered;
}

/** Sharing a copy of a Bot: with the team, or as a template. */
export function BotShareMenu({
  agent,
  placement = 'chat-header',
  onOpenPublishedBotTemplate,
}: BotShareMenuProps) {
  const say = useTranslate();
  const menu = useTemplateMenu({ agent, canCreateFromSource: true });
  const prompt = useSharePrompt(agent);
  const hasTeamTile = useHasTeamCopyTile(agent);
  const heldReason = useSharingDisabledReason();
  if (!menu.isShown && !hasTeamTile) return null;
  return (
    <KitMenu.Root onOpenChange={(isOpen) => isOpen && menu.reload()}>
      <KitMenu.Trigger>
        {placement === 'chat-header' ? (
          <IconButton
            icon="arrow-bracket-from-up"
            rounded
            size="lg"
            aria-label={say(text.share)}
            title={say(text.share)}
          />
        ) : (
          <ShareButton isSharing={prompt.isPending} isPrivate={isPrivateToViewer(agent)} />
        )}
      </KitMenu.Trigger>
      <KitMenu.Content minWidth={230} variant="wide" placement="bottom-end" aria-label={say(text.share)}>
        {hasTeamTile && (
          <KitMenu.Section>
            <KitMenu.Item
              leading={<TeamPicture agent={agent} />}
              description={heldReason ?? say(text.teamCopyHint)}
              tooltip={heldReason}
              disabled={prompt.isPending || heldReason !== null}
              onSelect={() => prompt.send('teamCopy')}
            >
              {say(text.teamCopy)}
            </KitMenu.Item>
          </KitMenu.Section>
        )}
        {menu.isShown && (
          <KitMenu.Section>
            <TemplateEntries
              {...{ agent, menu, prompt }}
              look="tiles"
              onOpenDetails={onOpenPublishedBotTemplate}
            />
          </KitMenu.Section>
        )}
      </KitMenu.Content>
    </KitMenu.Root>
  );
}
