import { type CSSProperties, use, useId } from 'react';
import type { BotComputerStatus } from '../../client/box/boxStatus.ts';
import { useBotComputerStatus, useBoxStatusInput } from '../../client/box/useBotComputerStatus.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { AvatarMark } from '../../platform/app-kit/avatar/AvatarMark.tsx';
import { avatarColorOf, avatarShapeOf } from '../../platform/app-kit/avatar/character.ts';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../../platform/app-kit/info-pane/sections.tsx';
import { themeInk } from '../../platform/mascot/design/colors.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { ScreenPreview } from '../screen/ScreenPreview.tsx';
import { text } from './messages.ts';
import './status.css';

/** The info pane's section, over the stores. */
export function LiveBotComputerSection({ agent }: { agent: AgentRow }) {
  const status = useBotComputerStatus(agent.id, useBoxStatusInput(agent.id));
  const openComputer = use(ShellActionsContext)?.openComputer;
  return (
    <BotComputerSection agent={agent} model={{ status, open: openComputer && (() => openComputer()) }} />
  );
}

interface SectionProps {
  agent: AgentRow;
  model: { status: BotComputerStatus; open: (() => void) | undefined };
}

export function BotComputerSection({ agent, model: { status, open } }: SectionProps) {
  const say = useTranslate();
  return (
    <InfoPaneSection heading={say(text.computer)} headingId={useId()}>
      <ScreenPreview key={agent.id} agent={agent} onOpen={open} />
      <InfoPaneCardList>
        <InfoPaneRow
          paneKey="bot-computer"
          leadSlot="none"
          title={say(text.botsComputer)}
          // The space keeps the row's height.
          meta={status === 'loading' ? '\u00a0' : say(text[status])}
          accessory={<Thumbnail agent={agent} status={status} />}
          {...(open && { onOpen: open })}
        />
      </InfoPaneCardList>
    </InfoPaneSection>
  );
}

function Thumbnail({ agent, status }: { agent: AgentRow; status: BotComputerStatus }) {
  const isAsleep = status === 'asleep';
  const color = avatarColorOf(agent);
  const wallpaper = { '--tamb-wallpaper': themeInk(color) } as CSSProperties;
  return (
    <span className="tamb-computer-thumbnail" data-status={status} style={wallpaper} aria-hidden>
      {(status === 'offline' || status === 'unreachable') && <Icon name="eye-slash" size="lg" />}
      {(isAsleep || status === 'waking') && (
        <AvatarMark
          avatarKey={agent.id}
          shape={avatarShapeOf(agent)}
          color={color}
          state={isAsleep ? 'sleeping' : 'waking'}
          fillPx={26}
        />
      )}
    </span>
  );
}
