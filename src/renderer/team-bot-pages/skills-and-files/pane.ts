import type { Skill } from '../../../contracts/coordinator/skill.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import type { TeamBotContextAccess } from '../../client/sharing/useTeamBotAccess.ts';
import type { ImportTarget } from '../../client/skills/importSkillFiles.ts';
import { captureError } from '../../platform/errorReports.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import {
  type ContextSurface,
  type ResolvedContextView,
  type TeamBotContextView,
  viewBefore,
} from './contextView.ts';
import { text } from './messages.ts';

export interface PaneProps {
  agent: AgentRow;
  access: TeamBotContextAccess;
  view: ResolvedContextView;
  surface: ContextSurface;
  go(view: TeamBotContextView): void;
}

export function useBack({ agent, view, surface, go }: PaneProps) {
  const { say } = useTexts();
  const before = viewBefore(view, surface);
  if (!before) return null;
  const label = before.kind === 'added' ? text.onBot : text[surface];
  return { label: say(label, { botName: agent.name }), onBack: () => go(before) };
}

export function uploadTargetOf({ access, surface }: PaneProps): ImportTarget {
  return {
    kind: surface === 'files' ? 'file' : 'skill',
    readListing: async () => access.known?.map(({ name }) => name),
    addSkills: access.addSkills,
  };
}

export const newSkillOf = ({ name, description, body }: Skill) => ({ name, description, content: body });

export const report = (write: Promise<unknown>) =>
  void write.catch((error: unknown) => captureError(error, { area: 'bot-skills', level: 'warning' }));
