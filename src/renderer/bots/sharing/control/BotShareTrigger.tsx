import { type ReactNode, useEffect, useState } from 'react';
import { useFeatureGate, useLogGateExposure } from '../../../client/experiments/featureGates.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../../client/selection/useAgentLabel.ts';
import type { ShareReach } from '../../../client/sharing/vocabulary.ts';
import { canManageBot, DETAILS_PANEL_GATE, shareAudienceOf } from '../../../client/team/teamBotRules.ts';
import { useSharingDisabledReason } from '../../../client/team/useTeamBotFacts.ts';
import { useClient } from '../../../client/useClient.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitPopover } from '../../../platform/app-kit/floating/KitPopover.tsx';
import { lazyComponent } from '../../../platform/lazyModule.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Tooltip } from '../../../platform/ui-kit/floating/Tooltip.tsx';
import { reachesNobody } from '../reach.ts';
import { BotShareStateGate } from './BotShareStateLine.tsx';
import { text } from './messages.ts';

export type SharePlacement = 'chat-header' | 'pane-header';

const popoverModule = lazyComponent(() => import('../team-access/BotSharePopover.tsx'), 'bot-sharing');
const invitesModule = lazyComponent(() => import('../personal-access/BotShareInvites.tsx'), 'bot-sharing');
const BotSharePopover = popoverModule.component((module) => module.BotSharePopover);
const BotShareInvites = invitesModule.component((module) => module.BotShareInvites);

interface TriggerProps {
  agent: AgentRow;
  placement: SharePlacement | 'overview';
}

export const BotShareTrigger = (props: TriggerProps) => (
  <BotShareStateGate botId={props.agent.id}>
    {(state) => <AudienceTrigger {...props} reach={state.kind === 'shared' ? state.reach : null} />}
  </BotShareStateGate>
);

function AudienceTrigger({ agent, placement, reach }: TriggerProps & { reach: ShareReach | null }) {
  const isGateOn = useFeatureGate(DETAILS_PANEL_GATE);
  const logExposure = useLogGateExposure();
  const isPrivate = reach ? reachesNobody(reach) : shareAudienceOf(agent) === 'private';
  const isChatHeader = placement === 'chat-header';
  const canManage = canManageBot(agent);
  const isGateAsked = canManage && (isChatHeader || isPrivate);
  useEffect(() => {
    if (isGateAsked) logExposure(DETAILS_PANEL_GATE);
  }, [isGateAsked, logExposure]);
  const heldReason = useSharingDisabledReason();

  const showsAudience = isGateAsked && isGateOn;
  const privateLook = showsAudience ? 'private' : 'share';
  // The overview has the audience beside the button.
  const isSharePlain = placement === 'overview' && canManage;
  return (
    <TriggerWithPopover
      agent={agent}
      look={isSharePlain ? 'share' : isPrivate ? privateLook : 'shared'}
      isPill={!isChatHeader || showsAudience}
      // Elsewhere the button isn't held back: it also shows who has access, which everybody may see.
      heldReason={(isChatHeader && canManage && heldReason) || undefined}
      preload={popoverModule.preload}
    >
      <BotSharePopover agent={agent} isDetailsPanel={isGateOn && !isChatHeader} />
    </TriggerWithPopover>
  );
}

export const BotInviteTrigger = ({ agent, placement, serverId }: TriggerProps & { serverId: string }) => (
  <TriggerWithPopover
    agent={agent}
    look="share"
    isPill={placement !== 'chat-header'}
    preload={invitesModule.preload}
  >
    <BotShareInvites {...{ agent, serverId }} />
  </TriggerWithPopover>
);

const icons = { share: 'arrow-bracket-from-up', private: 'lock', shared: 'people' } as const;

interface TriggerWithPopoverProps {
  agent: AgentRow;
  look: keyof typeof icons;
  isPill: boolean;
  heldReason?: string | undefined;
  preload(): Promise<void>;
  children: ReactNode;
}

function TriggerWithPopover({ agent, look, isPill, heldReason, preload, children }: TriggerWithPopoverProps) {
  const say = useTranslate();
  const { alert } = useClient();
  const { name } = useAgentLabel(agent);
  const [isOpen, setOpen] = useState(false);
  const label =
    look === 'share'
      ? say(text.shareNamed, { name })
      : say(text.audienceOf, { name, audience: say(text[look]) });
  const button = isPill ? (
    <Button rounded variant="secondary" leadingIcon={icons[look]} aria-label={label} heldReason={heldReason}>
      {say(text[look])}
    </Button>
  ) : (
    <IconButton icon={icons[look]} rounded size="lg" aria-label={label} heldReason={heldReason} />
  );
  if (heldReason) return button;

  // With its code at hand, the popover opens at its full size and finds a control to focus.
  const open = () => void preload().then(() => setOpen(true));
  return (
    <KitPopover.Root
      open={isOpen}
      onOpenChange={(wantsOpen) => {
        if (wantsOpen) open();
        // The questions that a change raises take the focus, and the popover waits for their answers.
        else if (!alert.shown.get()) setOpen(false);
      }}
    >
      <Tooltip content={label} disabled={isPill || isOpen}>
        <KitPopover.Trigger render={button} />
      </Tooltip>
      <KitPopover.Popup
        placement="bottom-end"
        surfaceName="bot-share"
        aria-label={say(text.shareNamed, { name })}
        surfaceStyle={{
          width: 400,
          maxWidth: 'var(--available-width)',
          gridTemplateColumns: 'minmax(0, 1fr)',
        }}
      >
        {children}
      </KitPopover.Popup>
    </KitPopover.Root>
  );
}
