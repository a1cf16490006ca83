import { useContext } from 'react';
import type { AppLink } from '../../../../foundation/deeplink/appLinks.ts';
import { useRoutinePresence } from '../../../client/activity/useRoutinePresence.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { appLinkOpenAction } from './appLinkOpenAction.ts';
import { describeDestination } from './destinationPreviews.ts';
import { LinkDestinationChip } from './LinkDestinationChip.tsx';

export interface RoutineLinkChipProps {
  link: Extract<AppLink, { route: 'sidebar' }>;
  automationId: string;
  agent: AgentRow;
  botLabel: string;
}

/** Shows the routine's name. Once the routine is gone, the chip leads to the Bot's other routines. */
export function RoutineLinkChip({ link, automationId, agent, botLabel }: RoutineLinkChipProps) {
  const say = useTranslate();
  const shell = useContext(ShellActionsContext);
  const { name, isDeleted } = useRoutinePresence(agent.id, automationId);
  const followed = isDeleted ? { ...link, automation: undefined, tab: 'routines' as const } : link;
  const preview = describeDestination(followed, { say, agent, botLabel });
  if (!preview) return botLabel;
  return (
    <LinkDestinationChip
      preview={{ ...preview, title: name ?? preview.title }}
      open={appLinkOpenAction(followed, shell, agent.id)}
    />
  );
}
