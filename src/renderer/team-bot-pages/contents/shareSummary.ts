import type { Texts } from '../../../foundation/messages/texts.ts';
import { combineReads } from '../../client/reads/combineReads.ts';
import type { ReadView } from '../../client/reads/readView.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useTeamBotAccess } from '../../client/sharing/useTeamBotAccess.ts';
import { useServerSecrets } from '../plugins/useServerSecrets.ts';
import { fileNameOf } from '../../client/skills/fileSkills.ts';
import { text } from './messages.ts';

const KINDS = ['plugins', 'skills', 'files', 'secrets'] as const;

/** How much a team Bot brings to those who use it. */
export type TeamBotShareSummary = Record<(typeof KINDS)[number], number>;

export function useTeamBotShareSummary(agent: AgentRow): ReadView<TeamBotShareSummary> {
  const { contextAccess, pluginsAccess } = useTeamBotAccess(agent.id);
  const carried = combineReads(pluginsAccess.listing, contextAccess.skills, ({ plugins }, skills) => {
    const files = skills.filter((skill) => fileNameOf(skill) !== '').length;
    return {
      plugins: plugins.filter(({ isBotSkills }) => !isBotSkills).length,
      skills: skills.length - files,
      files,
      secrets: 0,
    };
  });
  const secrets = useServerSecrets(agent.serverId)?.secrets.emptyAs([]).staleAs([]);
  return secrets
    ? combineReads(carried, secrets, (counts, { length }) => ({ ...counts, secrets: length }))
    : carried;
}

/** Empty for a Bot that brings nothing. */
export const shareSummaryLineOf = (say: Texts['say'], summary: TeamBotShareSummary): string =>
  KINDS.filter((kind) => summary[kind] > 0)
    .map((kind) => say(text[kind], { count: summary[kind] }))
    .join(' · ');
