import type { ComponentProps } from 'react';
import { canManageBot } from '../../client/team/teamBotRules.ts';
import { TeamBotDetailsDialog } from '../inventory/TeamBotDetailsDialog.tsx';
import { BotConfigureDialog } from './BotConfigureDialog.tsx';

/** Those who manage the Bot set it up; the others see what it works with. */
export const TeamBotOverviewPanel = (props: ComponentProps<typeof BotConfigureDialog>) =>
  canManageBot(props.agent) ? (
    <BotConfigureDialog {...props} />
  ) : (
    <TeamBotDetailsDialog agent={props.agent} panels={props.panels} onClose={props.onClose} />
  );
