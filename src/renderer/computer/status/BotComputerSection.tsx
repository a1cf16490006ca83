import { use, useId } from 'react';
import type { BotComputerStatus } from '../../client/box/boxStatus.ts';
import { useBotComputerStatus, useBoxStatusInput } from '../../client/box/useBotComputerStatus.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../../platform/app-kit/info-pane/sections.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { ScreenPreview } from '../screen/ScreenPreview.tsx';
import { text } from './messages.ts';

/** The info pane's section, with its data from the stores. */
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

/** `disclosure`: opens what the row sums up. */
const ComputerSummaryRow = (row: {
  summary: string;
  detail: string;
  disclosure: (() => void) | undefined;
}) => (
  <InfoPaneRow
    paneKey="bot-computer"
    lead={<Icon name="laptop" />}
    title={row.summary}
    meta={row.detail}
    {...(row.disclosure && { onOpen: row.disclosure, end: 'chevron' })}
  />
);

/** A small view of the screen, with the computer's status in words below. */
export function BotComputerSection({ agent, model: { status, open } }: SectionProps) {
  const say = useTranslate();
  return (
    <InfoPaneSection heading={say(text.computer)} headingId={useId()} className="tamb-computer-preview">
      <ScreenPreview key={agent.id} agent={agent} onOpen={open} />
      <InfoPaneCardList>
        <ComputerSummaryRow
          summary={say(text.botsComputer)}
          // The space keeps the row's height.
          detail={status === 'loading' ? '\u00a0' : say(text[status])}
          disclosure={open}
        />
      </InfoPaneCardList>
    </InfoPaneSection>
  );
}
