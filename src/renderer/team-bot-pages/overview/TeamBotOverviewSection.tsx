import type { AgentRow } from '../../client/roster/agentRow.ts';
import { AppRowsSection } from '../app-rows/AppRowsSection.tsx';
import { DraftNotice } from './DraftNotice.tsx';
import { TeamBotManagersSection } from './TeamBotManagersSection.tsx';
import { NextSteps } from './NextSteps.tsx';
import { ShareBlock } from './ShareBlock.tsx';
import { WorksWithSection } from './WorksWithSection.tsx';

/** Whom a team Bot reaches and what it works with. Its managers change that here. */
export const TeamBotOverviewSection = ({ agent }: { agent: AgentRow }) => (
  <>
    <ShareBlock agent={agent} />
    <DraftNotice agent={agent} />
    <AppRowsSection agent={agent} />
    <WorksWithSection agent={agent} />
    <NextSteps agent={agent} />
    <TeamBotManagersSection agent={agent} />
  </>
);
