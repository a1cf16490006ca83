import type { ReactNode } from 'react';
import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import './headerPieces.css';

/** The Bot at the head of its details. `isCompact`: the head has no more than a name. */
export const BotMark = ({ agent, isCompact = false }: { agent: AgentRow; isCompact?: boolean }) => (
  <AgentAvatar agent={agent} size={isCompact ? 'md' : 'lg'} />
);

/** One of several things to do, in a list. */
export const StepRow = ({ icon, children }: { icon: IconName; children: ReactNode }) => (
  <li className="tamb-step-row">
    <Icon name={icon} size="sm" aria-hidden />
    <KitText level="body2">{children}</KitText>
  </li>
);
